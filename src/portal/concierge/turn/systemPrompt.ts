import type { OpenPanelItem } from "../../../chat/prompts/panelNote";
import type { DraftContents } from "../../../workspace/composer/messageDraft";
import { standingPhrase } from "../../state/standingTexts";
import { isCorporate, surfaceOf, type TerminalRecord } from "../../state/terminalStore";
import { profileOf } from "../../state/useClientProfile";
import { clientHoldings } from "../state/clientHoldings";
import { beforeMember } from "./beforeMember";
import type { Turn } from "./conciergeTurn";
import type { Exchange } from "./exchange";
import { mandateCardNote } from "./mandateCardOffer";
import type { PromptedTurn } from "./promptedTurn";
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

/** What the model is told of one turn beside the desk's own rules. */
export interface TurnTold {
  attachedKinds: readonly string[];
  notes: string;
  openPanel: OpenPanelItem | null;
}

export function promptedTurn(record: TerminalRecord, told: TurnTold): PromptedTurn {
  const client = profileOf(record);
  return { ...told, clientName: client.name, standing: standingPhrase(client) };
}

/** What the model is told for one turn at the real-estate desk. Its long texts come with the first message. */
export async function realEstatePrompt(turn: Turn, exchange: Exchange, told: TurnTold): Promise<string> {
  const { realEstateConciergePrompt } = await import("./realEstateConciergePrompt");
  const record = turn.store.get();
  return realEstateConciergePrompt({
    ...promptedTurn(record, told),
    holdings: clientHoldings(profileOf(record).id),
    inSight: `${beforeMember(record, turn.messages.all())}\n\n${mandateCardNote(turn, exchange)}`,
  });
}
