import type { OpenPanelItem } from "../../../chat/prompts/panelNote";
import { knownCorporateBook } from "../../../corporate/books/corporateBooks";
import type { BlueprintRecord } from "../../../corporate/drafts/blueprintStore";
import { asText } from "../../../session/replyFields";
import type { DraftContents } from "../../../workspace/composer/messageDraft";
import { standingPhrase } from "../../standingTexts";
import { isCorporate, surfaceOf, type TerminalRecord } from "../../state/terminalStore";
import { profileOf } from "../../state/useClientProfile";
import { clientHoldings } from "../state/clientHoldings";
import { corporateConciergePrompt } from "./corporateConciergePrompt";
import { realEstateConciergePrompt } from "./realEstateConciergePrompt";
import type { ThreadReference } from "./threadFilings";

/**
 * What the model hears of the panel. At the real-estate desk a document that lies open there gives way to those that
 * the message brings, or that the conversation has at hand since.
 */
export function panelToldWith(
  { attachments, references }: DraftContents,
  atHand: readonly ThreadReference[],
  { concierge: { panel }, ...record }: TerminalRecord,
): OpenPanelItem | null {
  if (!panel.open) return null;
  const bringsOthers = attachments.length + atHand.length > 0 || Boolean(references?.attachments.length);
  const givesWay = bringsOthers && panel.context?.kind === "vault" && !isCorporate(surfaceOf(record));
  return givesWay ? null : panel.context;
}

/** What the model is told for one turn, by the desk that the member is at. */
export function systemPrompt(
  record: TerminalRecord,
  { catalog, blueprint: brief }: BlueprintRecord,
  told: { attachedKinds: readonly string[]; notes: string; openPanel: OpenPanelItem | null },
): string {
  const client = profileOf(record);
  const turn = { ...told, clientName: client.name, standing: standingPhrase(client) };
  return isCorporate(surfaceOf(record))
    ? corporateConciergePrompt({
        ...turn,
        knowledge: asText(catalog?.prompt_digest),
        book: knownCorporateBook(),
        brief,
      })
    : realEstateConciergePrompt({ ...turn, holdings: clientHoldings(client.id) });
}
