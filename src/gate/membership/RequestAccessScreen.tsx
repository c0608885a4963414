/*
 * Collects an application for access and sends it to the desk. The written fields live in one
 * entry keyed by the House's names, the chosen interests in a list beside it, and both are joined
 * when sending. A submit first checks the name and email, then the company name where the nature
 * of business calls for one, and only then sends. Once the House has taken it, the receipt
 * replaces the whole form; a failure leaves the form as it was, with an error above the button.
 */
import { type FormEvent, useState } from "react";
import { useAction } from "../../session/actions/useAction";
import { useEntry } from "../../ui/fields/useEntry";
import { SignGlyph } from "../../ui/primitives/SignGlyph";
import type { GateScreen } from "../gateAddress";
import {
  GateAlert,
  GateButton,
  GateEmblem,
  GateField,
  GateFoot,
  GateInput,
  GateSection,
  GateSelect,
  GateTextarea,
  GateWordmark,
} from "../gateViewKit";
import {
  BUDGET_RANGES,
  BUSINESS_NATURES,
  INTEREST_OPTIONS,
  isCompanyNature,
  presetNature,
  REQUEST_RECEIVED_TEXT,
} from "./applicationChoices";
import styles from "./membership.module.css";
import { filled, sendApplication } from "./membershipRequests";
import { OutcomeText } from "./OutcomeText";

/** What an applicant writes, by the names that the House gives the fields. */
const emptyApplication = {
  name: "",
  email: "",
  nature: "",
  company_name: "",
  trade_licence: "",
  website: "",
  contact_title: "",
  country: "",
  emirate: "",
  phone: "",
  markets: "",
  budget_range: "",
  referral: "",
  note: "",
};

/**
 * Follows the keys above, so a field can be drawn only if it has a starting value there. A key
 * added there is also sent, since send walks the whole entry.
 */
type ApplicationField = keyof typeof emptyApplication;

/**
 * The empty value matches the starting budget_range, and filled later leaves it out. "Not
 * applicable" is one of the ranges and is sent as an answer.
 */
const budgetOptions = [
  { value: "", label: "Prefer not to say" },
  ...BUDGET_RANGES.map((range) => ({ value: range, label: range })),
];

/** The form is taller than most windows, and the Enter key sends it from any field. */
const bringIntoSight = (element: HTMLElement | null) => element?.scrollIntoView({ block: "nearest" });

interface RequestAccessScreenProps {
  go: (screen: GateScreen) => void;
  /** The nature of business that the address asks for. */
  initialNature: string;
}

function RequestReceived({ go }: Pick<RequestAccessScreenProps, "go">) {
  return (
    <GateSection label="Request Received" mark={<SignGlyph sign="check" />}>
      <OutcomeText>
        <p>{REQUEST_RECEIVED_TEXT}</p>
      </OutcomeText>
      <GateButton primary onClick={() => go("entry")}>
        Return
      </GateButton>
    </GateSection>
  );
}

/**
 * Holds no state of its own: the chosen values come from the caller, and each press hands back a
 * whole new list.
 */
function InterestToggles({ chosen, onChange }: { chosen: string[]; onChange: (chosen: string[]) => void }) {
  // With ["ready"] chosen, pressing "investment" gives ["ready", "investment"], and pressing
  // "ready" then gives ["investment"]. The list is rebuilt, not changed in place, because React
  // ignores a state update that passes the same array.
  const toggle = (interest: string) =>
    onChange(chosen.includes(interest) ? chosen.filter((other) => other !== interest) : [...chosen, interest]);
  return (
    <GateField label="Areas of Interest">
      <div className={styles.toggles}>
        {INTEREST_OPTIONS.map(({ value, label }) => (
          <GateButton key={value} small aria-pressed={chosen.includes(value)} onClick={() => toggle(value)}>
            {label}
          </GateButton>
        ))}
      </div>
    </GateField>
  );
}

/** Takes an application for access from a business or a professional party. */
export function RequestAccessScreen({ go, initialNature }: RequestAccessScreenProps) {
  // A nature from the address is taken only if it is one of the options: "fund" stays, while an
  // unlisted word becomes "private_investor". The select thus starts on a value that it can show.
  const { entry, field: unnamed } = useEntry({ ...emptyApplication, nature: presetNature(initialNature) });
  // Kept apart from the entry, whose values are all texts that go through filled. An empty list is
  // still sent, as [].
  const [interests, setInterests] = useState<string[]>([]);
  // Whether the last attempt to send lacked the company name. It is shown only together with
  // lacksCompany, so the alert waits for a first attempt and goes as soon as a name is typed.
  const [companyMissed, setCompanyMissed] = useState(false);
  const [received, setReceived] = useState(false);
  const { run, busy, told, clear } = useAction();
  const forCompany = isCompanyNature(entry.nature);
  // For "brokerage" a company name of "  " counts as lacking; for "family_office" the name isn't
  // asked for, so this is false whatever it holds.
  const lacksCompany = forCompany && !entry.company_name.trim();
  // Only blanks are caught here. The form is noValidate, so the browser doesn't check the shape of
  // the email address either.
  const complete = entry.name.trim() !== "" && entry.email.trim() !== "";

  /** Named, so that browsers can fill in what they know of the applicant. */
  const field = (name: ApplicationField) => ({ name, ...unnamed(name) });

  const send = async () => {
    // Trims each text and turns blank ones into undefined: a name of " Ana " goes as "Ana", and an
    // untouched website is left out.
    const texts = Object.fromEntries(Object.entries(entry).map(([name, text]) => [name, filled(text)]));
    await sendApplication({ ...texts, interests });
    // Reached only when sendApplication succeeds. If it throws, the form and its entries stay for
    // another try.
    setReceived(true);
    return undefined;
  };
  // The company field is found by the name attribute that field sets, so that name must stay in
  // step with the selector. It is on the page whenever lacksCompany is true, as both depend on
  // forCompany. The form is read from currentTarget during the event, because React resets that
  // once the handler is done.
  const submit = (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    if (!complete) return;
    // Set on every complete attempt, so that a later one with the name filled in also takes the
    // mark back.
    setCompanyMissed(lacksCompany);
    // Runs before the branch, so that the error of an earlier sending doesn't stay on when this
    // attempt stops at the company name.
    clear();
    // The field is far above the button.
    if (lacksCompany) event.currentTarget.querySelector<HTMLElement>("[name=company_name]")?.focus();
    else run(send, "The desk could not accept that application.");
  };

  // This early return must stay below the hooks, which React needs to be called in the same order
  // on every render.
  if (received) {
    return (
      <>
        <GateWordmark />
        <RequestReceived go={go} />
        <GateEmblem />
      </>
    );
  }
  return (
    <>
      <GateWordmark />
      <GateSection label="Request Access">
        <p>
          This is an application, not an account. Applications are reviewed by the desk; access is extended by
          invitation.
        </p>
        <p>
          <strong>Private clients</strong> are admitted by invitation from the Desk and do not register here.
          Applications on this page are for businesses and professional parties — brokerages, developers, corporate
          clients, family offices, funds and professional investors.
        </p>
        <form noValidate onSubmit={submit}>
          <GateInput
            label="Full Name"
            placeholder="As it appears on your passport"
            focusOnOpen
            autoComplete="name"
            {...field("name")}
          />
          <GateInput
            label="Business Email"
            placeholder="name@company.example"
            type="email"
            autoComplete="email"
            autoCapitalize="none"
            spellCheck={false}
            {...field("email")}
          />
          <GateSelect label="Nature of Business" options={BUSINESS_NATURES} {...field("nature")} />
          {forCompany ? (
            <>
              <GateInput
                label="Company Legal Name"
                placeholder="As on the trade licence"
                autoComplete="organization"
                aria-invalid={(companyMissed && lacksCompany) || undefined}
                {...field("company_name")}
              />
              {companyMissed && lacksCompany ? (
                <GateAlert>Company name is required for your nature of business.</GateAlert>
              ) : null}
              <GateInput
                label="Trade Licence No. · Optional"
                placeholder="Licence / registration number"
                autoComplete="off"
                {...field("trade_licence")}
              />
              <GateInput
                label="Website · Optional"
                placeholder="https://"
                type="url"
                autoComplete="url"
                {...field("website")}
              />
              <GateInput
                label="Your Title"
                placeholder="Managing Partner, Head of Sales…"
                autoComplete="organization-title"
                {...field("contact_title")}
              />
            </>
          ) : null}
          <GateInput
            label="Country"
            placeholder="United Arab Emirates"
            autoComplete="country-name"
            {...field("country")}
          />
          <GateInput
            label="Emirate / City · Optional"
            placeholder="Dubai"
            autoComplete="address-level1"
            {...field("emirate")}
          />
          <GateInput label="Phone · Optional" placeholder="+971…" type="tel" autoComplete="tel" {...field("phone")} />
          <InterestToggles chosen={interests} onChange={setInterests} />
          <GateInput
            label="Target Markets · Optional"
            placeholder="Palm Jumeirah, Emaar Beachfront, DIFC…"
            autoComplete="off"
            {...field("markets")}
          />
          <GateSelect label="Indicative Budget" options={budgetOptions} {...field("budget_range")} />
          <GateInput
            label="Introduced By · Optional"
            placeholder="Who sent you to the House?"
            autoComplete="off"
            {...field("referral")}
          />
          <GateTextarea
            label="Introduction · Optional"
            placeholder="Mandate, context, anything the desk should know"
            {...field("note")}
          />
          {told.error ? (
            <div ref={bringIntoSight} className={styles.alert}>
              <GateAlert>{told.error}</GateAlert>
            </div>
          ) : null}
          <GateButton primary type="submit" disabled={busy || !complete}>
            {busy ? "Submitting…" : "Submit Application"}
          </GateButton>
        </form>
      </GateSection>
      <GateFoot>
        <GateButton small onClick={() => go("entry")}>
          Back
        </GateButton>
        <GateButton small onClick={() => go("enter")}>
          I Hold a Code
        </GateButton>
      </GateFoot>
      <GateEmblem />
    </>
  );
}
