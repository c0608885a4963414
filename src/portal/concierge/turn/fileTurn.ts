import type { FilingCardRecord } from "../../../chat/answerCards/FilingCard";
import { wholeWords } from "../../../chat/intents/wholeWords";
import { filledIn } from "../../../mandates/records/mandateNormalisers";
import { disposalFacts } from "../../../mandates/sales/disposalIntent";
import { areOfOneHome, toldByPapers } from "../../../mandates/sales/homeNames";
import { saleFacts } from "../../../mandates/sales/toldOfSale";
import type { ReplyRecord } from "../../../session/requests/replyFields";
import { API_BASE_URL } from "../../../shell/apiAddresses";
import { holdPage } from "../../../shell/leaveReasons";
import type { PropertyPack } from "../../../vault/attachmentRecords";
import { isPictureName } from "../../../vault/fileNames";
import { asksToFile, type FilingIntent, filingIntent, findLinks, startsSale } from "../../../vault/filing/filingIntent";
import { filingNote } from "../../../vault/filing/filingReport";
import { type FiledItem, type FiledPage, type FilingResult, fileTurnToVault } from "../../../vault/filing/turnFiling";
import type { Turn } from "./conciergeTurn";
import { filingVisibility } from "./filingVisibility";
import { keepFiling, withDoorsNamed } from "./threadFilings";

/** What a message has put into the vault. */
export interface TurnFiling {
  /** The receipt that the thread shows and the House keeps with the reply. */
  receipt: { type: "filing" } & FilingCardRecord;
  /** For the model. */
  note: string;
  /** The model gets text of what was filed. */
  isRead: boolean;
  /** The files are about a property that the member may want to sell. */
  isForSale: boolean;
}

const packOf = (item: FiledItem): PropertyPack | null | undefined =>
  item.ok && item.kind !== "link" ? item.property_pack : null;

const hasText = (item: FiledItem) =>
  item.ok &&
  (item.kind === "doc" ? Boolean(item.excerpt) : item.kind !== "link" && item.members.some(({ excerpt }) => excerpt));

/** The text that the House has read from a filed document. */
function excerptOf({ id }: FilingResult["docs"][number], { filed }: FilingResult): string {
  const papers = filed.flatMap((item) => {
    if (!item.ok || item.kind === "link") return [];
    return item.kind === "doc" ? [item] : item.members.map(({ vault_id, excerpt }) => ({ id: vault_id, excerpt }));
  });
  return papers.find((paper) => paper.id === id)?.excerpt ?? "";
}

const distinct = (ids: (string | undefined)[]) =>
  [...new Set(ids.filter((id) => id !== undefined && id !== ""))] as string[];

function idsOf(filed: readonly FiledItem[]) {
  const ok = filed.filter((item) => item.ok);
  return {
    folder_id: ok.map((item) => (item.kind === "link" ? null : item.folder_id)).find(Boolean) ?? null,
    media_vault_ids: distinct(
      ok.flatMap((item) => [
        ...(packOf(item)?.media_vault_ids ?? []),
        item.kind === "doc" && (item.is_image || isPictureName(item.name)) ? item.id : "",
      ]),
    ),
    all_vault_ids: distinct(
      ok.flatMap((item) => [
        ...(packOf(item)?.all_vault_ids ?? []),
        ...("vault_ids" in item ? item.vault_ids : [item.id]),
      ]),
    ),
  };
}

/**
 * Puts what the message carries into the vault; null when it carries nothing to keep, or the member stopped it. What is
 * filed is noted in the attachments and in `pages`.
 */
export async function fileTurn(turn: Turn, pages: Map<string, FiledPage>): Promise<TurnFiling | null> {
  const { input, written, contents, messages, flags, isOffice, filing: signal } = turn;
  const { attachments } = contents;
  // The answer to a question card is no request to keep something, whatever it mentions.
  if (flags.isAnswer) return null;
  // "Save this for me" above a pasted letter means its links, too.
  const links = findLinks(asksToFile(input.text) ? written : input.text, Number.POSITIVE_INFINITY);
  const said = filingIntent(input.text, { attachments, links });
  // "Should I sell?" speaks of a sale and asks for none.
  const isAsked = flags.sells || flags.mandate === "disposal";
  const intent = said.sell && !isOffice && !isAsked ? { ...said, sell: false, keepsOnly: true } : said;
  if (!intent.files && !intent.links) return null;
  // The receipt's place tells meanwhile that something happens; large files take their time.
  const { localId } = messages.append({ who: "agent", text: "", streaming: true, activity: "FILING" });
  const release = holdPage("Files are on their way into the vault");
  const visibility = await filingVisibility({ surface: turn.surface, convId: turn.thread.convId }, signal);
  const result = await fileTurnToVault({
    apiBase: API_BASE_URL,
    visibility,
    attachments,
    links: intent.links ? links : [],
    pages,
    signal,
  });
  release();
  if (signal.aborted || result.filed.length === 0) {
    messages.remove(localId);
    return null;
  }
  const filing = describeFiling(turn, result, intent);
  // Words beside the papers of several homes tell of one.
  const besides = areOfOneHome(result.docs) ? input.text : "";
  messages.patch(localId, { streaming: false, card: filing.receipt });
  keepFiling(messages, {
    at: Date.now(),
    docs: result.docs.map((doc) => ({ ...doc, tells: [doc.name, excerptOf(doc, result), besides].join("\n") })),
    prefill: filing.receipt.prefill,
    filed: filing.receipt.filed,
  });
  return isOffice ? { ...filing, isForSale: false } : filing;
}

/** "I want to buy this flat": its papers are another's. A purchase contract may be of the member's own home. */
const WANTS_TO_BUY = wholeWords`
  buy | buying | acquire | purchasing | to purchase | (make | making) an offer | interested in (this | that | the)
`;

/** Any picture may serve a sale, but not that of a passport which is only to be kept. */
const withoutPicturePack = (item: FiledItem): FiledItem =>
  item.ok && item.kind === "doc" && !item.property_pack?.is_property_related
    ? { ...item, property_pack: undefined }
    : item;

/** What was filed tells of the home that the member names. */
function readOfHome({ docs, prefill }: FilingResult, home: ReplyRecord): ReplyRecord {
  if (!areOfOneHome(docs)) return toldByPapers(docs, home);
  // The papers of one home are the sale's, also where its member counts the rooms, or calls the building or the community
  // otherwise: "in JBR" for "Marsa Dubai".
  const { community, building, unit_no } = home;
  const names = [{ building }, ...(community ? [{ community }] : [])];
  const read = names
    .map((name) => toldByPapers(docs, { unit_no, ...name }))
    .find((facts) => Object.keys(facts).length > 0);
  return read ? { ...filledIn(prefill ?? {}), ...read } : {};
}

function describeFiling(
  { input, flags, isOffice, contents }: Turn,
  given: FilingResult,
  intent: FilingIntent,
): TurnFiling {
  const result = intent.keepsOnly ? { ...given, filed: given.filed.map(withoutPicturePack) } : given;
  const { filed, docs } = result;
  const isProperty = filed.some((item) => packOf(item)?.is_property_related || packOf(item)?.is_property_media);
  const words = withDoorsNamed(input.text, docs);
  const { called, ...said } = saleFacts(words);
  const named = isOffice ? null : disposalFacts(words);
  // "My villa should be sold. The flat in JVC stays."
  const told = named && called ? said : named;
  // What the papers don't name stays as the member says it.
  const read = readOfHome(result, told ? { ...told, called } : {});
  const prefill = told || result.prefill ? { ...told, ...read } : null;
  return {
    receipt: {
      type: "filing",
      filed,
      ...(result.visibility && { visibility: result.visibility }),
      docs,
      prefill: prefill as FilingCardRecord["prefill"],
      deed_node_id: null,
      ...idsOf(filed),
      sell:
        !isOffice &&
        (intent.sell ||
          flags.sells ||
          prefill !== null ||
          isProperty ||
          // Who wants a passport kept isn't asked to sell.
          (!intent.keepsOnly && (docs.length > 0 || contents.attachments.length > 0))),
    },
    note: filingNote(result, { sellOffered: !isOffice && (intent.sell || result.prefill !== null) }),
    isRead: filed.some(hasText) || isProperty,
    isForSale: flags.sells || (startsSale(intent, filed) && (intent.sell || !WANTS_TO_BUY.test(input.text))),
  };
}
