/*
 * Holds the quotation that an officer is writing, shows its fields beside a conversation with the
 * Desk, and sends it. The form is kept by project id; its sums and its currency are worked out
 * again at each render, from what is typed and what the House has answered so far. The
 * conversation is given the blueprint, the milestones and the currency, but no way to change the
 * form. After a successful sending the form and the conversation are dropped before `onSent` gets
 * the id.
 */
import { useRef } from "react";
import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import { corporatePricingPrompt } from "../../chat/corporatePrompts/officerPrompts";
import { useAction } from "../../session/actions/useAction";
import { useKeptEntry } from "../../session/keptText/useKeptEntry";
import { useHouseRecords } from "../../session/loading/houseRecords";
import { useLoaded } from "../../session/loading/useLoaded";
import { askHouse } from "../../session/requests/askHouse";
import { asList, asRecord, asText } from "../../session/requests/replyFields";
import { isReadable } from "../../ui/fields/isReadable";
import { formatMinorMoney } from "../../ui/formats/moneyText";
import { projectMilestones } from "../books/corporateBooks";
import { CorporateThread } from "../conversation/CorporateThread";
import { readMilestone } from "../workspace/books/corporateBookRecords";
import { OfficerFrame } from "./OfficerFrame";
import { QuotationFields } from "./QuotationFields";
import styles from "./quotation.module.css";
import { newQuotation, quotationSums, sendProjectQuote } from "./quotationForm";
import { useOfficerTalk } from "./useOfficerTalk";

interface CorporateQuoteComposerProps {
  project: { id: string; title: string };
  /** As the member has approved it, for the model. */
  blueprint: CorporateBrief | null;
  /** Gets the quotation's id once the member has it. */
  onSent: (quoteId: string) => void;
  onCancel?: () => void;
}

/** The currencies that the House quotes in, and the one for this member. What can't be read leaves dirhams. */
function useCurrencies(projectId: string) {
  // One answer serves whatever project is open, so its key is fixed; the currency below is keyed
  // by the project's id, and another project asks anew.
  const config = useLoaded("config", (signal) => askHouse("/corporate/config", { signal }));
  const chosen = useLoaded(projectId, (signal) =>
    askHouse(`/corporate/projects/${encodeURIComponent(projectId)}/quote-currency`, { signal }),
  );
  const supported = asList(asRecord(config.answer).supported_currencies).map(asText).filter(Boolean);
  // Both are usable before the House answers: the list is empty and the automatic currency is AED
  // until then.
  return { supported, automatic: asText(asRecord(chosen.answer).currency) || "AED" };
}

/** Where an officer of the House prices a project. The Desk advises beside it, and sets no figure. */
export function CorporateQuoteComposer({ project, blueprint, onSent, onCancel }: CorporateQuoteComposerProps) {
  const { id, title } = project;
  const { entry: form, change, clear } = useKeptEntry(`quotation ${id}`, newQuotation(title));
  const { supported, automatic } = useCurrencies(id);
  // The form keeps "" until the officer chooses, so an automatic currency that arrives late still
  // takes effect. Once USD is chosen, a late CHF changes only what the form can be reset to.
  const currency = form.currency || automatic;
  // Empty while the milestones load or can't be had; the form can be filled in meanwhile.
  const milestones = useHouseRecords(projectMilestones, id).answer?.map(readMilestone) ?? [];
  const { total, isValid } = quotationSums(form);
  // Reaches the fields as they stand on the page. The form holds only text, and its sums can't
  // tell a tax that is unreadable from one that is empty.
  const sheet = useRef<HTMLDivElement>(null);
  const { run, busy, told, clear: clearTold } = useAction();
  const talk = useOfficerTalk({
    draft: `quotation talk ${id}`,
    opening: `Pricing ${title || "this project"}. Tell me the scope and I will help you shape a fair cost and a payment structure — you set the final figures in the form.`,
    activity: "ADVISING ON QUOTE",
    // Takes the milestones and the currency of the current render, so the advice follows a change
    // of currency in the form.
    prompt: (digest) => corporatePricingPrompt(digest, blueprint, milestones, currency),
    blueprint: () => blueprint,
    onAsk: clearTold,
  });

  // Clears both kept places, the form and the conversation. It runs on cancelling and after a
  // sending that succeeded, not after one that failed.
  const drop = () => {
    clear();
    talk.drop();
  };
  const send = () => {
    // The tax alone may be empty: what can't be read there would be sent as none.
    if (!sheet.current || !isReadable(sheet.current)) return;
    // The order matters: the id must be there before anything is dropped. A refusal throws out of
    // `sendProjectQuote`, and the officer's figures stay for another try.
    run(async () => {
      const quoteId = await sendProjectQuote(id, form, currency);
      drop();
      onSent(quoteId);
      return undefined;
    }, "The House could not send the quotation. Please try again.");
  };

  return (
    <OfficerFrame
      title="QUOTE — PRICE & SEND TO CLIENT"
      note={<p className={isValid ? styles.valid : styles.open}>TOTAL {formatMinorMoney(total, currency)}</p>}
      send={{ label: "SEND TO CLIENT", enabled: isValid, busy, onPress: send }}
      drop={drop}
      onCancel={onCancel}
      told={told}
      talk={<CorporateThread {...talk.thread} placeholder="Discuss the cost… (type @ for context)" />}
      sheet={
        <div ref={sheet} className={styles.sheet}>
          <QuotationFields
            form={form}
            change={change}
            currencies={[...new Set([...(supported.length > 0 ? supported : ["AED"]), automatic, currency])]}
            automatic={automatic}
            milestones={milestones}
          />
        </div>
      }
      sheetName="QUOTATION"
    />
  );
}
