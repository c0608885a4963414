import { maybeTaken } from "../../session/requests/askHouse";
import { asNumber, asText } from "../../session/requests/replyFields";
import { groupedFigure } from "../../ui/formats/moneyText";
import type { VaultArchiveMember } from "../attachmentRecords";
import { isPictureName } from "../fileNames";
import { filedMemberIds, isFiledMember } from "../upload/folderArchive";
import { formatPropertyPackContext, type PackContextOptions } from "./propertyPack";
import type { FiledArchive, FiledDocument, FiledItem, FiledPage, FilingResult } from "./turnFiling";

type Filing = Pick<FilingResult, "filed"> | null | undefined;

const grouped = (value: unknown) => {
  const number = asNumber(value);
  return number === undefined ? asText(value) : groupedFigure(number, 3);
};

const MOST_NAMED = 3;
const unfiledMembers = ({ members }: FiledArchive) => members.filter((member) => !isFiledMember(member));

/** What a folder's or an archive's line has no room to name: every file in it that isn't filed. */
export function unnamedMembers(archive: FiledArchive): string[] {
  const paths = unfiledMembers(archive).map(({ path, name }) => path || name);
  return paths.length > MOST_NAMED ? paths.sort((one, other) => one.localeCompare(other)) : [];
}

function archiveLine(archive: FiledArchive): string {
  const { kind, name, counts, members, vault_ids } = archive;
  const unfiled = unfiledMembers(archive);
  const names = unfiled.slice(0, MOST_NAMED).map((member) => member.name);
  const unfiledNote = `(${unfiled.length} not filed: ${names.join(", ")}${unfiled.length > MOST_NAMED ? "…" : ""})`;
  return [
    `Filed to your Vault — ${kind === "folder" ? "folder " : ""}${name}: `,
    `${counts.extracted ?? vault_ids.length} of ${counts.total ?? members.length} files`,
    unfiled.length ? ` ${unfiledNote}` : "",
    ". OCR runs automatically.",
  ].join("");
}

function pageLine({ name, fields, uncertain }: FiledPage): string {
  const has = (fact: string) => fields[fact] !== undefined && fields[fact] !== null && fields[fact] !== "";
  const facts = [
    ...["name", "building", "community", "emirate"].filter(has).map((fact) => String(fields[fact])),
    ...(has("beds") ? [`${fields.beds} bed`] : []),
    ...(has("size_sqft") ? [`${grouped(fields.size_sqft)} sqft`] : []),
    ...(has("price") ? [`AED ${grouped(fields.price)}`] : []),
  ];
  const read = facts.length ? `. Read from it: ${facts.join(" · ")}` : ". No structured facts could be read from it";
  const doubt = uncertain.length ? ` (${uncertain.join(", ")} uncertain)` : "";
  return `Filed to your Vault — the page "${name}"${read}${doubt}.`;
}

/** The House gave no answer to it: perhaps it is in the vault. */
const isUnsure = (item: FiledItem) => !item.ok && item.error === maybeTaken().message;

function filingLine(item: FiledItem): string {
  if (!item.ok) return isUnsure(item) ? `${item.error} (${item.name})` : `Not filed — ${item.name}: ${item.error}`;
  if (item.kind === "link") return pageLine(item);
  if (item.kind === "doc") return `Filed to your Vault — ${item.name}. OCR runs automatically.`;
  return archiveLine(item);
}

/** What became of each item, as the member reads it. */
export function filingLines(result: Filing): string[] {
  return (result?.filed ?? []).map(filingLine);
}

/** How many items there were, and what became of them. */
export function filingOutcome(result: Filing) {
  const filed = result?.filed ?? [];
  const ok = filed.filter((item) => item.ok).length;
  const unsure = filed.filter(isUnsure).length;
  return { total: filed.length, ok, unsure, failed: filed.length - ok - unsure };
}

/** A name or an extract may say anything: as JSON text it can't end itself and go on as the House. */
const quoted = (text: string) => JSON.stringify(text);

/** What the model is told of one item, with the vault documents it stands for. */
interface ItemDetail {
  texts: string[];
  media: string[];
  all: string[];
}

function documentDetail(item: FiledDocument, options: PackContextOptions): ItemDetail {
  const { id, name, folder_id, ocr_queued, excerpt, property_pack: pack } = item;
  const facts = [
    id && `vault_id=${id}`,
    folder_id && `folder_id=${folder_id}`,
    ocr_queued !== undefined && `ocr_queued=${ocr_queued}`,
  ].filter(Boolean);
  const isPicture = item.is_image || isPictureName(name);
  return {
    texts: [
      facts.length ? `[${quoted(name)}: ${facts.join(", ")}]` : "",
      excerpt ? `Excerpt from ${quoted(name)}: ${quoted(excerpt.slice(0, 2400))}` : "",
      formatPropertyPackContext(pack, folder_id, name, options),
    ],
    media: [...(isPicture ? [id] : []), ...(pack?.media_vault_ids ?? [])],
    all: [id, ...(pack?.all_vault_ids ?? [])],
  };
}

function excerptBlock(members: readonly VaultArchiveMember[]): string {
  const read = members.filter((member) => isFiledMember(member) && member.excerpt).slice(0, 8);
  if (!read.length) return "";
  const lines = read.map(
    ({ path, name, excerpt = "" }) => `• ${quoted(path || name)}: ${quoted(excerpt.slice(0, 500))}`,
  );
  return ["Extracted archive/folder excerpts:", ...lines].join("\n");
}

function archiveDetail(item: FiledArchive, options: PackContextOptions): ItemDetail {
  const { kind, name, folder_id, members, vault_ids, property_pack: pack } = item;
  const ids = vault_ids.length ? vault_ids : filedMemberIds(members);
  const place = `folder_id=${folder_id || "none"}, vault_ids=${JSON.stringify(ids.slice(0, 40))}`;
  return {
    texts: [
      `[${kind.toUpperCase()} ${quoted(name)}: ${place}]`,
      excerptBlock(members),
      formatPropertyPackContext(pack, folder_id, name, options),
    ],
    media: pack?.media_vault_ids ?? [],
    all: [...ids, ...(pack?.all_vault_ids ?? [])],
  };
}

function itemDetail(item: FiledItem, options: PackContextOptions): ItemDetail {
  if (item.ok && item.kind === "doc") return documentDetail(item, options);
  if (item.ok && item.kind !== "link") return archiveDetail(item, options);
  return { texts: [], media: [], all: [] };
}

export interface FilingNoteOptions extends PackContextOptions {
  /** The filing card offers to sell through the House. */
  sellOffered?: boolean;
}

function noteHead({ ok, unsure, failed }: ReturnType<typeof filingOutcome>, isEarlier = false): string {
  if (isEarlier)
    return "FILES OF AN EARLIER MESSAGE (the client has been told what became of them: don't acknowledge them again)";
  if (!ok && unsure) {
    return "THE INTERFACE TRIED TO FILE THIS TURN AND GOT NO ANSWER (it may be saved or not — say so plainly, in one clause, and suggest looking into the Vault before it is sent again; never claim more than this)";
  }
  if (!ok) {
    return "THE INTERFACE TRIED TO FILE THIS TURN AND COULD NOT (nothing was saved — say so plainly, in one clause, and suggest attaching the document itself or trying again; never claim a save)";
  }
  const failures = [
    failed ? `; ${failed} item(s) could NOT be filed — say which` : "",
    unsure ? `; ${unsure} item(s) got no answer and may be saved or not — say which` : "",
  ].join("");
  return `FILED BY THE INTERFACE THIS TURN (already done — acknowledge it in one clause, never offer to save it again, never claim more than this${failures})`;
}

/** Tells the model exactly what was filed from a message of the member and what was not; empty when it carried nothing. */
export function filingNote(result: Filing, { sellOffered = false, ...options }: FilingNoteOptions = {}): string {
  const outcome = filingOutcome(result);
  if (!outcome.total) return "";
  const head = `\n${noteHead(outcome, options.isEarlier)}: ${filingLines(result).map(quoted).join(" ")}`;
  if (!outcome.ok) return head;

  const details = (result?.filed ?? []).map((item) => itemDetail(item, options));
  const media = [...new Set(details.flatMap((detail) => detail.media))].join(", ");
  const all = [...new Set(details.flatMap((detail) => detail.all))].join(", ");
  const texts = details.flatMap((detail) => detail.texts).filter(Boolean);
  if (media || all) texts.push(`[Turn Media Summary — media_vault_ids=[${media}] vault_ids=[${all}]]`);

  const sale = sellOffered
    ? " The client can start a Sell through the House draft from the filing card; the House verifies the title and issues its own figure — an advertised price is never the House figure."
    : "";
  return [head + sale, ...texts].join("\n");
}
