import { useRef } from "react";
import { keptLists, useKeptList } from "../../session/keptText/keptList";
import { failureText } from "../../session/requests/replyFailure";
import { uploadDocToVault } from "../../vault/upload/attachmentUpload";
import { formatByteSize } from "./attachmentLabels";
import {
  type ContextChip,
  type ContextSource,
  readContextRecord,
  type StreamContextPatch,
  streamContextPatch,
  withChip,
  withReplacedChip,
} from "./contextChips";

export interface ContextChips {
  contextItems: readonly ContextChip[];
  setContextItems: (chips: readonly ContextChip[]) => void;
  /** Uploads picked files one after the other; answers with the chips that uploaded. */
  uploadFilesFromComputer: (files: Iterable<File | null> | null | undefined) => Promise<ContextChip[]>;
  /** Uploads the file of a failed chip again. */
  retryContextItem: (key: string) => Promise<ContextChip | undefined>;
  /** Adds a record, as a search returned it, as a ready chip. */
  attachContextItem: (record: unknown, source?: ContextSource) => ContextChip | undefined;
  removeContextItem: (key: string) => void;
  /** Removes the chips that went along with a message. */
  clearContextItems: (sent: StreamContextPatch | null) => void;
  /** What the ready chips add to the turn's context, read when the message is sent. */
  buildStreamContextPatch: () => StreamContextPatch | null;
}

/** Tells who sees an uploaded file in the Vault; without an answer the member's firm does. */
export type UploadVisibility = () => Promise<"private" | undefined>;

const placeholder = (file: File, key: string): ContextChip => ({
  key,
  kind: "vault",
  id: "",
  title: file.name || "Document",
  subtitle: formatByteSize(file.size),
  badge: "VAULT",
  status: "uploading",
  source: "upload",
  file,
});

async function uploadAsChip(file: File, apiBase: string, token: string, visibility?: "private"): Promise<ContextChip> {
  const { id, name } = await uploadDocToVault(file, apiBase, token, { visibility });
  return {
    key: `vault:${id}`,
    kind: "vault",
    id,
    title: name || file.name || id,
    subtitle: formatByteSize(file.size),
    badge: "VAULT",
    status: "ready",
    source: "upload",
  };
}

/** By the key of the text that they belong to. */
const chipsOf = keptLists<ContextChip>();

function attach(draft: string, record: unknown, source: ContextSource): ContextChip | undefined {
  const chip = readContextRecord(record, source);
  if (!chip) return undefined;
  chipsOf.change(draft, (chips) => withChip(chips, chip));
  return chip;
}

/** Puts back what a message referred to, also while its composer is away. */
export function returnReferences(draft: string, { attachments, mentions }: StreamContextPatch): void {
  for (const document of attachments) attach(draft, document, "vault");
  for (const record of mentions) attach(draft, record, "mention");
}

/** What the ready chips add to the turn's context, also while their composer is away, with one more for this turn alone. */
export const readReferences = (draft: string, more?: ContextChip | null): StreamContextPatch | null =>
  streamContextPatch(more ? withChip(chipsOf.read(draft), more) : chipsOf.read(draft));

/** They have gone with a message. What isn't in the vault yet stays for the next one, also if it arrives meanwhile. */
export function clearReferences(draft: string, sent = readReferences(draft)): void {
  const gone = [...(sent?.attachments ?? []), ...(sent?.mentions ?? [])].map(({ kind, id }) => `${kind}:${id}`);
  chipsOf.change(draft, (chips) => chips.filter(({ key }) => !gone.includes(key)));
}

export const dropReferences = (draft: string): void => chipsOf.change(draft, () => []);

/** Keeps the chips of a text that is being written and puts picked files into the vault. */
export function useContextChips(
  draft: string,
  apiBase: string,
  readToken: () => string,
  seenBy?: UploadVisibility,
): ContextChips {
  const contextItems = useKeptList(chipsOf, draft);
  const uploadsSoFar = useRef(0);
  // An upload outlives many renders, and a message may be sent within one: both need the chips as they are by now.
  const current = () => chipsOf.read(draft);
  const setContextItems = (next: readonly ContextChip[]) => chipsOf.change(draft, () => next);
  const find = (key: string) => current().find((chip) => chip.key === key);
  const replace = (key: string, chip: ContextChip) => setContextItems(withReplacedChip(current(), key, chip));

  const upload = async (waiting: ContextChip, file: File): Promise<ContextChip | undefined> => {
    try {
      const chip = await uploadAsChip(file, apiBase, readToken(), await seenBy?.());
      if (!find(waiting.key)) return undefined;
      replace(waiting.key, chip);
      return chip;
    } catch (failure) {
      const error = failureText(failure, "Document upload failed").slice(0, 160);
      replace(waiting.key, { ...waiting, status: "error", error });
      return undefined;
    }
  };

  return {
    contextItems,
    setContextItems,
    uploadFilesFromComputer: async (files) => {
      const picked = Array.from(files ?? []).filter((file) => file !== null);
      const waiting = picked.map((file) => {
        uploadsSoFar.current += 1;
        return { file, chip: placeholder(file, `uploading:${Date.now()}:${uploadsSoFar.current}`) };
      });
      setContextItems([...current(), ...waiting.map(({ chip }) => chip)]);
      const uploaded: ContextChip[] = [];
      for (const { chip, file } of waiting) {
        const ready = await upload(chip, file);
        if (ready) uploaded.push(ready);
      }
      return uploaded;
    },
    retryContextItem: async (key) => {
      const failed = find(key);
      if (!failed?.file || failed.status !== "error") return undefined;
      const waiting: ContextChip = { ...failed, status: "uploading", error: "" };
      replace(key, waiting);
      return upload(waiting, failed.file);
    },
    attachContextItem: (record, source = "vault") => attach(draft, record, source),
    removeContextItem: (key) => setContextItems(current().filter((chip) => chip.key !== key)),
    clearContextItems: (sent) => clearReferences(draft, sent),
    buildStreamContextPatch: () => readReferences(draft),
  };
}
