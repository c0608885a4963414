/*
 * Draws the offer form over a draft that lives in the RoomOffers object it is given; the form
 * keeps no state of its own. Each keystroke goes out through field or change and comes back as a
 * new draft. Because noValidate turns off the browser's own check on submit, whenReadable is what
 * stands between the submit event and offers.submit. While busy is set, both Submit and Cancel are
 * disabled.
 */
import { NumberField, SelectField, TextAreaField, TextField } from "../../../ui/fields/Field";
import { FigureField } from "../../../ui/fields/FigureField";
import { whenReadable } from "../../../ui/fields/isReadable";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { StatusChip } from "../../../ui/primitives/StatusChip";
import { SignButton, WordButton } from "../../../ui/primitives/WordButton";
import { OFFER_EXPIRY_OPTIONS, OFFER_FUNDING_METHODS } from "../roomStatuses";
import styles from "./negotiation.module.css";
import type { RoomOffers } from "./useRoomOffers";

/**
 * Turns pairs into the objects that a select takes: ["a", "First"] becomes { value: "a", label:
 * "First" }, in the same order.
 */
const optionsOf = (choices: readonly (readonly [string, string])[]) =>
  choices.map(([value, label]) => ({ value, label }));

/** Where the client writes an offer to the desk. */
export function OfferForm({ offers }: { offers: RoomOffers }) {
  // In the fields below, field(name) is spread last, so whatever it returns overrides a prop of
  // the same name written before it.
  const { draft, field, change, busy, answered } = offers;
  const { incentives } = draft;
  // Copies the list and the changed row instead of writing into the draft. With two rows,
  // changeIncentive(1, { value: "5000" }) keeps the second row's label and leaves the first row
  // the same object.
  const changeIncentive = (at: number, changed: Partial<(typeof incentives)[number]>) =>
    change({ incentives: incentives.map((each, place) => (place === at ? { ...each, ...changed } : each)) });
  // At least one row stays to write in: removing place 1 of three leaves the first and the third,
  // while removing a lone row puts a blank one in its place. Rows are keyed by place, so after a
  // removal the later ones move into the earlier ones' fields; their text must therefore come from
  // the draft and not be held in the fields.
  const removeIncentive = (at: number) =>
    change({
      incentives: incentives.length > 1 ? incentives.filter((_, place) => place !== at) : [{ label: "", value: "" }],
    });

  return (
    <form
      aria-label="Submit an offer to the desk"
      className={styles.form}
      noValidate
      // What was told of the last attempt stands beside the form.
      onInvalidCapture={offers.clearTold}
      onSubmit={whenReadable(offers.submit)}
    >
      <header className={styles.line}>
        <h4>Submit an offer to the desk</h4>
        {answered ? <StatusChip>REPLYING TO VERSION {answered.v}</StatusChip> : null}
      </header>
      <div className={styles.fields}>
        <FigureField
          label="Your price"
          price
          proposed={offers.isPriceProposed}
          focusOnOpen={offers.begins}
          onFocus={offers.hasBegun}
          {...field("price")}
        />
        <SelectField label="Financing" options={optionsOf(OFFER_FUNDING_METHODS)} {...field("financing")} />
        <NumberField
          label="Deposit % (optional)"
          min={0}
          max={100}
          step={1}
          placeholder="e.g. 10"
          {...field("deposit")}
        />
        <TextField label="Target closing date (optional)" type="date" {...field("closing")} />
        <SelectField label="Valid for" options={optionsOf(OFFER_EXPIRY_OPTIONS)} {...field("valid")} />
      </div>
      <fieldset className={styles.incentives}>
        <legend>Incentives you are asking for</legend>
        {incentives.map(({ label, value }, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a row has no other name than its place
          <div key={at} className={styles.incentive}>
            <TextField
              label={`Incentive ${at + 1}`}
              labelHidden
              placeholder="e.g. Service charges waived for 2 years"
              value={label}
              onChange={({ target }) => changeIncentive(at, { label: target.value })}
            />
            <FigureField
              label={`Value of incentive ${at + 1}`}
              labelHidden
              placeholder="AED value (optional)"
              value={value}
              onChange={({ target }) => changeIncentive(at, { value: target.value })}
            />
            <SignButton sign="close" label={`Remove incentive ${at + 1}`} onClick={() => removeIncentive(at)} />
          </div>
        ))}
        <WordButton onClick={() => change({ incentives: [...incentives, { label: "", value: "" }] })}>
          + Add incentive
        </WordButton>
      </fieldset>
      <TextAreaField
        label="Conditions"
        rows={3}
        placeholder="Subject to… (financing, inspection, timing)"
        {...field("conditions")}
      />
      <p className={styles.note}>
        Your offer goes to Zorv Qent. The desk accepts within its authority, counters, or takes it under review — you
        are never placed in a direct negotiation.
      </p>
      <div className={styles.line}>
        <PortalButton primary small type="submit" disabled={busy}>
          {busy ? "Sending…" : "Submit offer to the desk"}
        </PortalButton>
        {/* It moves under the pointer as the other one shrinks. */}
        <PortalButton small disabled={busy} onClick={offers.cancel}>
          Cancel
        </PortalButton>
      </div>
    </form>
  );
}
