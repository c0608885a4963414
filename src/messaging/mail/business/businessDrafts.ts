/*
 * Keeps the letter being written and sends it. Its words, its picked files and the state of its
 * sending sit in three stores under one place, derived from the id of the letter being answered,
 * and the hook joins them into one draft. Every edit renews the request key and resets the sending
 * state, while a failed attempt leaves the key alone, so trying again repeats the same request.
 * Sending notes its result in the store rather than in a component, so it can finish after the
 * form is gone.
 */
import { useEffect } from "react";
import { keptLists, keptValues, useKeptList, useKeptValue } from "../../../session/keptText/keptList";
import { useKeptEntry } from "../../../session/keptText/useKeptEntry";
import { failureText } from "../../../session/requests/replyFailure";
import { getSessionCacheKey } from "../../../session/sessionStore";
import { holdPage } from "../../../shell/leaveReasons";
import { fieldsOf } from "../../../ui/fields/useEntry";
import { newReplyRequestKey } from "../house/houseThreads";
import { type BusinessSendPayload, businessInboxApi, type ComposeKind, type VaultFile } from "./businessInboxApi";
import { splitAddressList } from "./businessMail";

export const MAX_COMPOSE_FILES = 10;
export const MAX_COMPOSE_BYTES = 25 * 1024 * 1024;

/** A letter being written, with its recipients as they are typed. */
interface MailDraft {
  /** "" while there is none. */
  kind: ComposeKind | "";
  to: string;
  cc: string;
  bcc: string;
  subject: string;
  body: string;
  vaultFiles: VaultFile[];
  requestKey: string;
}

/**
 * An empty kind is what marks the absence of a draft, so send does nothing with this entry.
 */
const NO_DRAFT: MailDraft = {
  kind: "",
  to: "",
  cc: "",
  bcc: "",
  subject: "",
  body: "",
  vaultFiles: [],
  requestKey: "",
};

interface Sending {
  phase: "idle" | "sending" | "pending" | "sent" | "failed";
  told: string;
}

const IDLE: Sending = { phase: "idle", told: "" };
const filesOf = keptLists<File>();
const sendings = keptValues<Sending>(IDLE);

/**
 * "m1" gives "zq_business_mail:m1"; a new letter, having no id, uses the bare prefix.
 */
const placeOf = (messageId: string | undefined) => `zq_business_mail${messageId ? `:${messageId}` : ""}`;

/** Sends a letter and notes how it went with it, wherever the member is by then. */
async function send(place: string, payload: BusinessSendPayload, files: readonly File[]): Promise<boolean> {
  // Remembered before the request, so that an answer arriving after the session has changed isn't
  // noted in the next one.
  const seat = getSessionCacheKey();
  const note = (sending: Sending) => {
    if (seat === getSessionCacheKey()) sendings.change(place, () => sending);
  };
  const release = holdPage("A letter is on its way");
  note({ phase: "sending", told: "" });
  try {
    const { isPending, refusedRecipients } = await businessInboxApi.send(payload, files);
    const refused = refusedRecipients ? `Sent — your server refused ${refusedRecipients} recipient(s).` : "Sent.";
    note(
      isPending
        ? {
            phase: "pending",
            told: "Being confirmed by your provider — don't resend. Check your Sent folder shortly.",
          }
        : { phase: "sent", told: refused },
    );
    // False for a pending letter as well as for a failed one; the noted phase tells them apart.
    return !isPending;
  } catch (failure) {
    note({ phase: "failed", told: failureText(failure, "Your mailbox did not accept the message.") });
    return false;
  } finally {
    release();
  }
}

/** The answer to a letter, or the new one, that is being written: it stays with its letter until it is sent. */
export function useMailDraft(messageId?: string) {
  const place = placeOf(messageId);
  const { entry, change, clear } = useKeptEntry(place, NO_DRAFT);
  const files = useKeptList(filesOf, place);
  const { phase, told } = useKeptValue(sendings, place);
  const isLocked = phase === "sending" || phase === "pending" || phase === "sent";

  // Words are kept beyond the page, files aren't.
  const hasFiles = files.length > 0 && phase !== "sent";
  // The hold's release is returned as the effect's cleanup. Depending on the boolean keeps a
  // second file from taking the hold anew.
  useEffect(() => (hasFiles ? holdPage("A letter's files would have to be chosen again") : undefined), [hasFiles]);

  /** What is changed is another letter. */
  const edit = (changed: Partial<MailDraft>) => {
    // A pending letter may still go out, so it is locked like a sent one; a failed one can be
    // edited.
    if (isLocked) return;
    sendings.change(place, () => IDLE);
    change({ ...changed, requestKey: newReplyRequestKey() });
  };
  const { kind, vaultFiles, requestKey, subject, body } = entry;
  const [to, cc, bcc] = [entry.to, entry.cc, entry.bcc].map(splitAddressList) as [string[], string[], string[]];
  const count = files.length + vaultFiles.length;
  const bytes = [...files, ...vaultFiles].reduce((sum, { size }) => sum + size, 0);
  // Picked and Vault files count together, and the limits themselves are allowed: 10 files pass,
  // 11 don't.
  const isOver = count > MAX_COMPOSE_FILES || bytes > MAX_COMPOSE_BYTES;

  return {
    entry,
    files,
    phase,
    told,
    isLocked,
    count,
    bytes,
    isOver,
    maySend: !isLocked && !isOver && to.length + cc.length + bcc.length > 0,
    edit,
    field: fieldsOf(entry, edit),
    attach: (picked: readonly File[]) => {
      edit({});
      const all = [...files, ...picked];
      filesOf.change(place, () => all.slice(0, MAX_COMPOSE_FILES));
      if (all.length > MAX_COMPOSE_FILES) {
        // Must follow the edit above, which resets the sentence. With 8 files attached and 4
        // picked, the first 10 stay and this is told.
        sendings.change(place, () => ({
          phase: "idle",
          told: `Only the first ${MAX_COMPOSE_FILES} files were attached.`,
        }));
      }
    },
    detach: (file: File) => {
      edit({});
      // Compared by identity, so another file of the same name stays.
      filesOf.change(place, (attached) => attached.filter((each) => each !== file));
    },
    clear: () => {
      clear();
      filesOf.change(place, () => []);
      // Also lifts the lock after a sent or pending letter, which edit can't do.
      sendings.change(place, () => IDLE);
    },
    /** Answers whether it is sent; one that has yet to be confirmed isn't. */
    send: async () =>
      kind !== "" &&
      send(
        place,
        { kind, requestKey, messageId, to, cc, bcc, subject, body, vaultFiles: vaultFiles.map(({ id }) => id) },
        files,
      ),
  };
}

export type MailDraftInHand = ReturnType<typeof useMailDraft>;
