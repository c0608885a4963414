import { type FormEvent, useState } from "react";
import { Outcome } from "../../session/actions/Outcome";
import { useAction } from "../../session/actions/useAction";
import { useLoaded } from "../../session/loading/useLoaded";
import { Dialog } from "../../ui/dialogs/Dialog";
import { CheckField, TextAreaField, TextField } from "../../ui/fields/Field";
import { FoundRows } from "../../ui/lists/FoundRows";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import { useSettled } from "../../ui/timing/useSettled";
import type { ShareRecord, ShareTarget } from "../documents/documentRecords";
import type { DocApi } from "../documents/documentsClient";
import { docApi } from "../sharedDocApi";
import { ChosenRecipients } from "./ChosenRecipients";
import { canShareAllAgents, readStoredRole, SHARE_NOTE_MAX, shareFailureText } from "./shareRules";
import styles from "./sharing.module.css";

const SEARCH_WAIT_MS = 220;

interface ShareDialogProps {
  nodeId: string;
  /** The document's title. */
  name?: string;
  api?: DocApi;
  /** The member's seat, when the host knows another than the stored one. */
  seat?: string;
  onClose: () => void;
  onShared?: (shares: readonly ShareRecord[]) => void;
}

/** Shares a document with chosen people, always with a written word. */
export function ShareDialog({
  nodeId,
  name,
  api = docApi,
  seat = readStoredRole(),
  onClose,
  onShared,
}: ShareDialogProps) {
  const [text, setText] = useState("");
  const [chosen, setChosen] = useState<readonly ShareTarget[]>([]);
  const [allAgents, setAllAgents] = useState(false);
  const [note, setNote] = useState("");
  const { run, busy, told } = useAction();
  const query = useSettled(text.trim(), SEARCH_WAIT_MS);
  const people = useLoaded(
    query,
    () => api.shareTargets(query).catch((failure) => Promise.reject(new Error(shareFailureText(failure)))),
    {
      keepsLast: true,
    },
  );
  const isSearching = people.loading || text.trim() !== query;
  const toAll = allAgents && canShareAllAgents(seat);
  const isReady = note.trim() !== "" && (chosen.length > 0 || toAll) && !told.done;

  const send = (event: FormEvent) => {
    event.preventDefault();
    if (!isReady) return;
    run(async () => {
      const to = chosen.map(({ account_id }) => account_id);
      const { shares } = await api.share(nodeId, { to, note: note.trim(), ...(toAll && { all_agents: true }) });
      const names = shares.map(({ to_name }) => to_name).filter(Boolean);
      onShared?.(shares);
      return names.length > 0 ? `Shared with ${names.join(", ")}.` : "Shared.";
    }, shareFailureText);
  };

  return (
    <Dialog
      label="Share document"
      title={name ? `Share · ${name}` : "Share"}
      unsaved={!told.done && note.trim() !== ""}
      onClose={onClose}
    >
      <form className={styles.form} onSubmit={send}>
        <ChosenRecipients
          label="To"
          chosen={chosen.map(({ account_id, name: person, label }) => ({
            id: account_id,
            text: `${person} · ${label}`,
          }))}
          onRemove={(id) => setChosen(chosen.filter(({ account_id }) => account_id !== id))}
        />
        <TextField
          label="Search people"
          labelHidden
          focusOnOpen
          autoComplete="off"
          placeholder="Search people you can message"
          value={text}
          onChange={({ target }) => setText(target.value)}
          onKeyDown={(event) => {
            // It ends a search for people; the document isn't sent yet.
            if (event.key === "Enter") event.preventDefault();
          }}
        />
        <FoundRows
          waiting={isSearching && !people.answer?.length ? "Searching…" : ""}
          error={people.error}
          nothing={people.answer?.length === 0 && !isSearching && !people.error ? "No one matches." : ""}
          rows={(people.error ? [] : (people.answer ?? [])).map((target) => ({
            id: target.account_id,
            text: target.name,
            about: target.label,
            disabled: chosen.some(({ account_id }) => account_id === target.account_id),
            onChoose: () => setChosen([...chosen, target]),
          }))}
        />
        {canShareAllAgents(seat) ? (
          <CheckField label="All agents" checked={allAgents} onChange={({ target }) => setAllAgents(target.checked)} />
        ) : null}
        <TextAreaField
          label="Message (required)"
          required
          rows={4}
          maxLength={SHARE_NOTE_MAX}
          placeholder="Say why you are sharing this"
          value={note}
          onChange={({ target }) => setNote(target.value)}
        />
        <Outcome told={told} />
        <footer className={styles.foot}>
          <SpacedLabel>
            {note.length} / {SHARE_NOTE_MAX}
          </SpacedLabel>
          <PortalButton onClick={onClose}>{told.done ? "Close" : "Cancel"}</PortalButton>
          <PortalButton type="submit" primary disabled={!isReady || busy}>
            {busy ? "Sharing…" : "Share"}
          </PortalButton>
        </footer>
      </form>
    </Dialog>
  );
}
