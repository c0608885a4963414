import { useState } from "react";
import { useSingleAction } from "../../ui/timing/useSingleAction";
import { sendOnce } from "../actions/sendOnce";
import { openAgreementPdf } from "../agreements/agreementPdf";
import { askHouse, HouseRefusal } from "../requests/askHouse";
import { failureText } from "../requests/replyFailure";
import { asRecord, type ReplyRecord } from "../requests/replyFields";
import { AUTH_TIMEOUT_MS } from "../requests/timedRequest";
import { clearStoredSession } from "../sessionStore";
import type { PlatformTerms, TermsAcceptanceRequest } from "./termsRecords";

const NOT_ACCEPTED = "Unable to record platform terms acceptance.";

const nothingEntered = {
  consent: false,
  authority: false,
  name: "",
  amendment: "",
  declineNote: "",
  /** Which of the two further answers the member is writing. */
  panel: null as "amendment" | "decline" | null,
};

interface TermsAnswerInputs {
  terms: PlatformTerms | undefined;
  loadTerms: () => Promise<void>;
  onAccepted: (reply: ReplyRecord) => Promise<unknown>;
}

/** What the member enters below the agreement, and the three answers it can end in: only one is under way at a time. */
export function useTermsAnswer({ terms, loadTerms, onAccepted }: TermsAnswerInputs) {
  const [entries, setEntries] = useState(nothingEntered);
  const [error, setError] = useState("");
  const [outdated, setOutdated] = useState(false);
  const [amendmentError, setAmendmentError] = useState("");
  const [amendmentSent, setAmendmentSent] = useState(false);
  const [amending, setAmending] = useState(false);
  const [declined, setDeclined] = useState(false);
  const [run, running] = useSingleAction();
  const [runPdf, openingPdf] = useSingleAction();

  const enter = (changes: Partial<typeof nothingEntered>) => setEntries((now) => ({ ...now, ...changes }));
  const clearError = () => {
    setError("");
    setOutdated(false);
  };
  const send = async (path: string, body: object, otherwise?: string, signal?: AbortSignal) =>
    asRecord(await askHouse(`/platform-terms/${path}`, { body, signal, otherwise, mayBeEmpty: true }));

  const closePanel = () => {
    if (entries.panel === "amendment" ? amending : running) return;
    setAmendmentError("");
    enter({ panel: null });
  };

  const name = entries.name.trim();
  const complete = entries.consent && entries.authority && name.length >= 2;

  const accept = () =>
    run(async () => {
      // The name field's Enter key would still accept while the member is about to decline.
      if (!terms || entries.panel === "decline") return;
      clearError();
      if (!complete) {
        setError("Please confirm both declarations and enter your full legal name.");
        return;
      }
      const acceptance: TermsAcceptanceRequest = {
        terms_id: terms.terms_id,
        content_hash: terms.content_hash,
        accepted_name: name,
        consent: true,
        authority_confirmed: true,
      };
      try {
        await onAccepted(await send("accept", acceptance, NOT_ACCEPTED));
      } catch (failure) {
        if (failure instanceof HouseRefusal && failure.status === 409) {
          setOutdated(true);
          enter({ consent: false, authority: false });
          await loadTerms();
        } else setError(failureText(failure, NOT_ACCEPTED));
      }
    });

  const requestAmendment = () =>
    run(async () => {
      if (!terms) return;
      const requested = entries.amendment.trim();
      if (requested.length < 10) {
        setAmendmentError("Please describe the requested amendment (at least 10 characters).");
        return;
      }
      setAmending(true);
      setAmendmentError("");
      try {
        const request = { terms_id: terms.terms_id, requested_changes: requested };
        await sendOnce("/platform-terms/request-amendment", request, {
          send: () => send("request-amendment", request),
        });
        setAmendmentSent(true);
        enter({ amendment: "", panel: null });
      } catch (failure) {
        const isUnexplained = failure instanceof HouseRefusal && failure.isUnexplained;
        const otherwise = "Unable to submit amendment request to the Deal Desk.";
        setAmendmentError(isUnexplained ? otherwise : failureText(failure, otherwise));
      }
      setAmending(false);
    });

  const decline = () =>
    run(async () => {
      if (!terms) return;
      clearError();
      const reason = entries.declineNote.trim() || undefined;
      // The member leaves whether or not the House hears of it, and soon.
      await send("decline", { terms_id: terms.terms_id, reason }, "", AbortSignal.timeout(AUTH_TIMEOUT_MS)).catch(
        () => {},
      );
      clearStoredSession();
      setDeclined(true);
    });

  const openPdf = () =>
    runPdf(async () => {
      if (!terms) return;
      clearError();
      try {
        const address = terms.pdf_url || `/platform-terms/${encodeURIComponent(terms.terms_id)}/pdf`;
        await openAgreementPdf(address, `${terms.terms_id || "zorv-qent-terms"}.pdf`);
      } catch (failure) {
        setError(failureText(failure, "Could not open PDF copy."));
      }
    });

  return {
    ...entries,
    enter,
    /** Why the last acceptance or PDF failed. */
    error,
    /** The House refused an acceptance because the text has changed since. */
    outdated,
    amendmentError,
    closePanel,
    amendmentSent,
    /** An acceptance or a decline is under way. */
    busy: running && !amending,
    amending,
    declined,
    openingPdf,
    canAccept: complete && !running,
    accept,
    requestAmendment,
    decline,
    openPdf,
  };
}

export type TermsAnswer = ReturnType<typeof useTermsAnswer>;
