/*
 * Shows the lease of one property, offers a form to record a new one, and puts the rent cap
 * calculator below. The form sends its entry through `state.recordLease`, and the facts are drawn
 * from `state.property`, so a saved lease appears once that record changes. Typed text and the
 * calculator's figures are owned by the parent; only whether the form is open is kept here.
 */
import { type ComponentProps, useState } from "react";
import { CheckField, TextField } from "../../ui/fields/Field";
import { FigureField } from "../../ui/fields/FigureField";
import { whenReadable } from "../../ui/fields/isReadable";
import type { useEntry } from "../../ui/fields/useEntry";
import { formatPortfolioAed } from "../../ui/formats/moneyText";
import { Part } from "../../ui/panels/Part";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { WordButton } from "../../ui/primitives/WordButton";
import { Fact, Facts } from "../../ui/records/Facts";
import { nextRentText } from "../book/propertyFigures";
import styles from "./dossier.module.css";
import { RentCapCalculator } from "./RentCapCalculator";
import type { ManagedPropertyState } from "./useManagedProperty";

/**
 * Used for both the checkbox label and the request, so the number offered is the number sent.
 */
const CHEQUES = 4;

/**
 * The text fields start empty and the cheque schedule starts ticked. The type of the lease entry
 * is derived from this object.
 */
export const NO_LEASE = {
  tenant_name: "",
  annual_rent_aed: "",
  ejari_number: "",
  lease_start: "",
  lease_expiry: "",
  generate_cheques: true,
};

interface LeaseFormProps {
  state: ManagedPropertyState;
  /** What is typed outlives the tab. */
  lease: ReturnType<typeof useEntry<typeof NO_LEASE>>;
  onSaved: () => void;
}

/**
 * Takes in whatever the calculator needs, so a prop added there needs no change here. The names
 * `state`, `lease` and `onSaved` are taken out before the rest is passed on, so the calculator
 * could not receive props called that.
 */
type TenancyTabProps = LeaseFormProps & ComponentProps<typeof RentCapCalculator>;

function LeaseForm({ state, lease: { entry, field }, onSaved }: LeaseFormProps) {
  // The rent becomes a number, with 0 for empty or unreadable text. `cheques_count` is sent even
  // when the box is not ticked; `generate_cheques` carries that choice.
  const save = () =>
    state.recordLease(
      {
        tenant_name: entry.tenant_name.trim(),
        annual_rent_aed: Number(entry.annual_rent_aed) || 0,
        ejari_number: entry.ejari_number.trim(),
        lease_start: entry.lease_start,
        lease_expiry: entry.lease_expiry,
        cheques_count: CHEQUES,
        generate_cheques: entry.generate_cheques,
      },
      onSaved,
    );
  // `noValidate` switches off the browser's own checks on submit, so `whenReadable` gets the event
  // whatever the fields hold.
  return (
    <form aria-label="Lease" className={styles.form} noValidate onSubmit={whenReadable(save)}>
      <div className={styles.fields}>
        <TextField label="Tenant Full Name / Entity" autoComplete="off" focusOnOpen {...field("tenant_name")} />
        <FigureField label="Annual Rent (AED)" {...field("annual_rent_aed")} />
        <TextField label="Ejari Certificate #" autoComplete="off" {...field("ejari_number")} />
        <TextField label="Lease start" type="date" {...field("lease_start")} />
        <TextField label="Lease expiry" type="date" {...field("lease_expiry")} />
      </div>
      <CheckField label={`Auto-generate ${CHEQUES} Rent Cheque schedule`} {...field("generate_cheques")} />
      <PortalButton small type="submit" disabled={state.busy}>
        Save Lease
      </PortalButton>
    </form>
  );
}

/** Who lives there, and by how much their rent may rise. */
export function TenancyTab({ state, lease, onSaved, ...calculator }: TenancyTabProps) {
  // Closing the form keeps its text, since that lives in `lease`.
  const [isWriting, setWriting] = useState(false);
  const { property } = state;
  const now = property?.lease_info;
  // There are three cases: a lease shows its facts, a loaded property without one shows the
  // vacancy note, and no property yet shows a dash, so that vacancy is not claimed before the
  // record is known. A following lease shows only through `nextRentText`, beside the current rent.
  return (
    <>
      <Part
        title="ACTIVE EJARI TENANCY LEASE"
        actions={
          <WordButton aria-expanded={isWriting} onClick={() => setWriting(!isWriting)}>
            {isWriting ? "Cancel" : "+ Record / Renew Lease"}
          </WordButton>
        }
      >
        {isWriting ? (
          <LeaseForm
            state={state}
            lease={lease}
            onSaved={() => {
              // Runs only after the lease has been recorded; on failure the form stays open.
              setWriting(false);
              onSaved();
            }}
          />
        ) : null}
        {now ? (
          <Facts className={styles.pairs}>
            <Fact label="TENANT">{now.tenant_name || "Private Tenant"}</Fact>
            <Fact label="ANNUAL CONTRACT RENT" figure>
              {formatPortfolioAed(now.annual_rent_aed)}
              {nextRentText(property?.next_lease)}
            </Fact>
            <Fact label="EJARI NUMBER" figure>
              {now.ejari_number || "—"}
            </Fact>
            <Fact label="LEASE EXPIRY DATE" figure>
              {now.lease_expiry || "—"}
            </Fact>
          </Facts>
        ) : (
          <p className={styles.note}>
            {property ? "No active lease registered. Asset currently vacant or owner-occupied." : "—"}
          </p>
        )}
      </Part>
      <RentCapCalculator {...calculator} />
    </>
  );
}
