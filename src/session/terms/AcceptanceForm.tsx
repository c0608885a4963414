import { type FormEvent, useEffect, useRef } from "react";
import { CheckField, TextField } from "../../ui/fields/Field";
import { ErrorStrip, NoticeStrip } from "../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { AmendmentPanel } from "./AmendmentPanel";
import { DeclinePanel } from "./DeclinePanel";
import styles from "./terms.module.css";
import type { PlatformTerms } from "./termsRecords";
import type { TermsAnswer } from "./useTermsAnswer";

const FORM_ID = "zq-terms-acceptance";

/** A panel opens at the foot of the page; its buttons must not stay below the edge. */
const bringIntoView = (panel: HTMLElement | null) => panel?.scrollIntoView({ block: "nearest" });

/** The buttons that open the panels. Each gets the focus back when its panel closes. */
function usePanelButtons(panel: TermsAnswer["panel"]) {
  const decline = useRef<HTMLButtonElement>(null);
  const amendment = useRef<HTMLButtonElement>(null);
  const lastPanel = useRef(panel);
  useEffect(() => {
    if (!panel && lastPanel.current) (lastPanel.current === "decline" ? decline : amendment).current?.focus();
    lastPanel.current = panel;
  }, [panel]);
  return { decline, amendment };
}

/** Gives the focus back to the control that sent the acceptance, so that a keyboard can simply try again. */
function useSenderFocus(busy: boolean) {
  const sender = useRef<Element | null>(null);
  useEffect(() => {
    if (!busy && sender.current instanceof HTMLElement) sender.current.focus();
  }, [busy]);
  return () => {
    sender.current = document.activeElement;
  };
}

/** What the button that accepts still waits for; "" when nothing is missing. */
function missingText({ consent, authority, name }: TermsAnswer): string {
  const missing = [
    !consent && !authority && "tick both declarations",
    consent !== authority && "tick the other declaration",
    name.trim().length < 2 && "type your full legal name",
  ];
  return missing.filter(Boolean).join(" and ");
}

interface AcceptanceFormProps {
  terms: PlatformTerms;
  answer: TermsAnswer;
  /** The member's name as the House knows it. */
  memberName: string;
  /** Partner seats may ask for other wording. */
  partner: boolean;
  /** Leaves after an amendment request. */
  onSignOut?: () => void;
}

/** The member's answer to the agreement: the two declarations and the name, or one of the other ways out. */
export function AcceptanceForm({ terms, answer, memberName, partner, onSignOut }: AcceptanceFormProps) {
  const buttons = usePanelButtons(answer.panel);
  const missing = missingText(answer);
  const occupied = answer.busy || answer.amending;
  const rememberSender = useSenderFocus(answer.busy);

  const submit = (event: FormEvent) => {
    event.preventDefault();
    rememberSender();
    void answer.accept();
  };
  return (
    <div className={styles.answer}>
      <form id={FORM_ID} className={styles.declarations} onSubmit={submit}>
        <CheckField
          label={terms.consent_wording}
          checked={answer.consent}
          disabled={answer.busy}
          onChange={(event) => answer.enter({ consent: event.target.checked })}
        />
        <CheckField
          label={terms.authority_wording}
          checked={answer.authority}
          disabled={answer.busy}
          onChange={(event) => answer.enter({ authority: event.target.checked })}
        />
        <TextField
          id="zq-terms-accepted-name"
          label="Full Legal Name of Signatory"
          placeholder={memberName || "Type your full legal name"}
          autoComplete="name"
          value={answer.name}
          disabled={answer.busy}
          onChange={(event) => answer.enter({ name: event.target.value })}
        />
        <p className={styles.note}>
          An immutable copy of this accepted agreement and evidence appendix will be filed automatically in your Vault
          archive.
        </p>
        {missing ? <p className={styles.missing}>To continue, please {missing}.</p> : null}
      </form>
      <ErrorStrip>{answer.error}</ErrorStrip>
      {answer.amendmentSent ? (
        <NoticeStrip data-testid="zq-terms-amendment-sent">
          Amendment request sent to the Zorv Qent Deal Desk. You may sign out while the Desk reviews your request, or
          complete electronic acceptance above to enter the Desk.
          {onSignOut ? (
            <PortalButton small className={styles.noticeButton} onClick={onSignOut}>
              Sign Out
            </PortalButton>
          ) : null}
        </NoticeStrip>
      ) : null}
      {partner && answer.panel === "amendment" ? (
        <div ref={bringIntoView} className={styles.panel}>
          <AmendmentPanel answer={answer} />
        </div>
      ) : null}
      {answer.panel === "decline" ? (
        <div ref={bringIntoView} className={styles.panel}>
          <DeclinePanel answer={answer} />
        </div>
      ) : (
        <div className={styles.ways}>
          <PortalButton
            ref={buttons.decline}
            danger
            disabled={occupied}
            onClick={() => answer.enter({ panel: "decline" })}
          >
            Decline & Sign Out
          </PortalButton>
          {partner ? (
            <PortalButton
              ref={buttons.amendment}
              data-testid="zq-terms-request-amendment-btn"
              aria-expanded={answer.panel === "amendment"}
              disabled={occupied}
              onClick={() => (answer.panel ? answer.closePanel() : answer.enter({ panel: "amendment" }))}
            >
              Request Amendment
            </PortalButton>
          ) : null}
          <PortalButton primary type="submit" form={FORM_ID} disabled={!answer.canAccept}>
            {answer.busy ? "Recording Acceptance…" : "Accept & Continue to Desk"}
          </PortalButton>
        </div>
      )}
    </div>
  );
}
