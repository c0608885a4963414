/*
 * Draws the form for a letter of the member's own: recipients, words, files from the device or the
 * Vault, and the state of its sending. The letter itself lives in the `draft` that is handed in;
 * fields and file lists write to it, and its phase decides what is locked and which button or
 * message appears. State kept here concerns the display alone, so going back loses no words. A
 * sent letter is cleared when the form goes away, an unsent one when the member discards it.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { LoadedView } from "../../../session/loading/LoadedView";
import { useLoaded } from "../../../session/loading/useLoaded";
import { CheckField, TextAreaField, TextField } from "../../../ui/fields/Field";
import { FileBox } from "../../../ui/fields/FileBox";
import { useFocusKept } from "../../../ui/focus/useFocusKept";
import { formatFileSize } from "../../../ui/formats/fileSize";
import { PanelHead } from "../../../ui/panels/PanelHead";
import { ErrorStrip, NoticeStrip } from "../../../ui/primitives/ErrorStrip";
import { factLine } from "../../../ui/primitives/FactLine";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { SignButton, WordButton } from "../../../ui/primitives/WordButton";
import { classNames } from "../../../ui/styles/classNames";
import styles from "./BusinessInbox.module.css";
import { MAX_COMPOSE_FILES, type MailDraftInHand } from "./businessDrafts";
import { businessInboxApi, type VaultFile } from "./businessInboxApi";
import { COMPOSE_TITLES } from "./businessMail";

/**
 * Stands in where `formatFileSize` gives an empty text, so the total still reads as a size before
 * anything is attached.
 */
const sizeOf = (bytes: number) => formatFileSize(bytes) || "0 KB";

interface VaultPickerProps {
  /**
   * Owned by the draft. `onChange` hands back the whole new list, not the one file that was
   * ticked.
   */
  chosen: readonly VaultFile[];
  disabled: boolean;
  onChange: (chosen: VaultFile[]) => void;
}

/**
 * Mounted when the member opens the Vault part, so the files are not asked for by those who leave
 * it closed. With A and B chosen, unticking A hands back B; ticking C then hands back B and C.
 */
function VaultPicker({ chosen, disabled, onChange }: VaultPickerProps) {
  const files = useLoaded("vault", businessInboxApi.vaultFiles, { otherwise: "Your Vault could not be read." });
  // Compared by id: a chosen file may stem from an earlier reading of the Vault and so be another
  // object than the one listed.
  const isChosen = ({ id }: VaultFile) => chosen.some((each) => each.id === id);
  return (
    <div className={styles.vault} data-testid="business-compose-vault">
      <LoadedView loaded={files} loadingText="Reading your Vault…" empty="NO FILES IN YOUR VAULT">
        {(all) =>
          all.map((file) => (
            <CheckField
              key={file.id}
              label={factLine([file.name, formatFileSize(file.size)])}
              checked={isChosen(file)}
              disabled={disabled}
              onChange={({ target }) =>
                onChange(target.checked ? [...chosen, file] : chosen.filter(({ id }) => id !== file.id))
              }
            />
          ))
        }
      </LoadedView>
    </div>
  );
}

interface BusinessComposeProps {
  /**
   * Held by the caller, so it outlasts this form; reopened with the same draft, the form shows
   * what was written.
   */
  draft: MailDraftInHand;
  provider: string;
  /** Leads to the list; what is written stays. */
  onBack?: () => void;
  /** The letter is sent or thrown away. */
  onClose?: () => void;
  onSent: () => void;
}

/** A letter of the member's own, or their answer to one. */
export function BusinessCompose({ draft, provider, onBack, onClose, onSent }: BusinessComposeProps) {
  // `count` and `bytes` cover device and Vault files together. `isLocked` disables the fields and
  // the file controls and takes the send button away, while the button that closes the letter
  // answers to the phase instead.
  const { entry, field, files, phase, told, isLocked, count, bytes, isOver } = draft;
  // Open from the start when the draft already has a Bcc, or a reopened letter would go to people
  // the member doesn't see.
  const [hasBcc, setHasBcc] = useState(entry.bcc !== "");
  const [hasVault, setHasVault] = useState(false);
  const kind = entry.kind || "new";
  /** Whoever is written to already, the words are next; that holds for all the time that recipients are typed. */
  const [isAddressed] = useState(entry.to !== "");
  // For a reply on "microsoft" the subject can be read but not changed; on "imap" the same reply
  // leaves it open, and a new letter has it open on both.
  const isSubjectKept = provider === "microsoft" && kind !== "new";

  // A letter that is sent is done with once the member has seen so.
  const isSent = phase === "sent";
  // An effect event, so that the cleanup calls `clear` on the latest draft without the draft being
  // a dependency. As one, it could run the cleanup on a mere change of the draft and wipe the
  // notice of success.
  const forget = useEffectEvent(() => draft.clear());
  // A cleanup is returned for a sent letter alone. Closing the form in another phase leaves the
  // draft as it is.
  useEffect(() => (isSent ? () => forget() : undefined), [isSent]);

  // Its button goes with the letter.
  const kept = useFocusKept<HTMLElement>(phase);
  const send = async () => {
    // A failed sending doesn't reach the caller; it shows through the draft's phase and `told`,
    // and the button then reads TRY AGAIN.
    if (await draft.send()) onSent();
  };
  return (
    <section
      ref={kept}
      tabIndex={-1}
      aria-label={COMPOSE_TITLES[kind]}
      className={styles.compose}
      data-testid="business-compose"
    >
      <PanelHead title={COMPOSE_TITLES[kind]} back={onBack && { label: "BACK", onClick: onBack }}>
        <WordButton
          disabled={phase === "sending"}
          onClick={() => {
            // Clears before it leaves, since closing alone would keep an unsent letter. The button
            // is disabled during "sending", so the draft isn't emptied under a running request.
            draft.clear();
            onClose?.();
          }}
        >
          {phase === "sent" || phase === "pending" ? "CLOSE" : "DISCARD"}
        </WordButton>
      </PanelHead>
      <TextField label="To" focusOnOpen={!isAddressed} disabled={isLocked} {...field("to")} />
      <TextField label="Cc" disabled={isLocked} {...field("cc")} />
      {hasBcc ? (
        <TextField label="Bcc" focusOnOpen disabled={isLocked} {...field("bcc")} />
      ) : (
        <WordButton disabled={isLocked} onClick={() => setHasBcc(true)}>
          + BCC
        </WordButton>
      )}
      <TextField
        label="Subject"
        maxLength={300}
        disabled={isLocked}
        readOnly={isSubjectKept}
        title={isSubjectKept ? "Outlook keeps the conversation's subject" : undefined}
        {...field("subject")}
      />
      <TextAreaField
        label="Message"
        rows={8}
        focusOnOpen={isAddressed}
        placeholder={kind === "forward" ? "Add a note (the original is included)" : "Write your message"}
        disabled={isLocked}
        {...field("body")}
      />
      <FileBox label="ATTACH FILES" multiple disabled={isLocked} onFiles={draft.attach}>
        Choose files, or drop them here
      </FileBox>
      <WordButton disabled={isLocked} aria-expanded={hasVault} onClick={() => setHasVault(!hasVault)}>
        FROM VAULT
      </WordButton>
      {hasVault ? (
        <VaultPicker
          chosen={entry.vaultFiles}
          disabled={isLocked}
          onChange={(vaultFiles) => draft.edit({ vaultFiles })}
        />
      ) : null}
      {count > 0 ? (
        <ul className={styles.files}>
          {files.map((file, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the same file may be there twice
            <li key={at}>
              {file.name} · {sizeOf(file.size)}
              <SignButton
                sign="close"
                size={10}
                label={`Remove ${file.name}`}
                disabled={isLocked}
                onClick={() => draft.detach(file)}
              />
            </li>
          ))}
          {entry.vaultFiles.map((file) => (
            <li key={file.id}>
              VAULT · {file.name}
              <SignButton
                sign="close"
                size={10}
                label={`Remove ${file.name}`}
                disabled={isLocked}
                onClick={() => draft.edit({ vaultFiles: entry.vaultFiles.filter(({ id }) => id !== file.id) })}
              />
            </li>
          ))}
        </ul>
      ) : null}
      <p className={classNames(styles.about, isOver && styles.over)}>
        {count}/{MAX_COMPOSE_FILES} FILES · {sizeOf(bytes)} OF 25 MB
      </p>
      <div data-testid="business-compose-status">
        <ErrorStrip>{phase === "failed" ? told : null}</ErrorStrip>
        <NoticeStrip>{phase === "sending" ? "SENDING…" : phase === "failed" ? null : told}</NoticeStrip>
      </div>
      {isLocked ? null : (
        <PortalButton primary disabled={!draft.maySend} onClick={send}>
          {phase === "failed" ? "TRY AGAIN" : "SEND"}
        </PortalButton>
      )}
    </section>
  );
}
