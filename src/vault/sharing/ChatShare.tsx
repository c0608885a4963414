import { useState } from "react";
import { useLoaded } from "../../session/loading/useLoaded";
import { TextAreaField, TextField } from "../../ui/fields/Field";
import { FoundRows } from "../../ui/lists/FoundRows";
import { PortalButton } from "../../ui/primitives/PortalButton";
import type { SignName } from "../../ui/primitives/SignGlyph";
import { useSettled } from "../../ui/timing/useSettled";
import { ChosenRecipients } from "./ChosenRecipients";
import type { SharedItem } from "./canonicalLink";
import { SHARE_NOTE_MAX } from "./shareRules";
import { fetchChatTargets, shareErrorMessage, shareIntoChat } from "./shareService";
import styles from "./sharing.module.css";
import type { ShareSending } from "./UniversalShareModal";

interface ChatShareProps {
  shared: SharedItem;
  token: string;
  sending: ShareSending;
}

interface Chosen {
  kind: "conversation" | "account";
  id: string;
  text: string;
  sign?: SignName;
  /** What a person's name alone doesn't tell. */
  label?: string;
}

/** Shares a card into conversations and groups, or with people the member may contact. */
export function ChatShare({ shared, token, sending: { sharing, send } }: ChatShareProps) {
  const [filter, setFilter] = useState("");
  const [chosen, setChosen] = useState<readonly Chosen[]>([]);
  const [note, setNote] = useState("");
  const query = useSettled(filter.trim(), filter ? 140 : 10);
  const found = useLoaded(
    query,
    (signal) =>
      fetchChatTargets(token, query, signal).catch((failure) => {
        throw new Error(shareErrorMessage(failure, "Unable to load recipients."));
      }),
    { keepsLast: true },
  );
  const { conversations = [], accounts = [] } = found.answer ?? {};

  const isChosen = (kind: Chosen["kind"], id: string) => chosen.some((each) => each.kind === kind && each.id === id);
  const toggle = (choice: Chosen) =>
    setChosen(
      isChosen(choice.kind, choice.id)
        ? chosen.filter(({ kind, id }) => kind !== choice.kind || id !== choice.id)
        : [...chosen, choice],
    );
  const chosenOf = (wanted: Chosen["kind"]) => chosen.filter(({ kind }) => kind === wanted);
  const idsOf = (wanted: Chosen["kind"]) => chosenOf(wanted).map(({ id }) => id);

  const share = () =>
    send("Chat share failed.", async () => {
      if (chosen.length === 0) throw new Error("Choose at least one conversation or recipient.");
      const { reply, count } = await shareIntoChat(token, {
        item_kind: shared.kind,
        item_id: shared.id,
        conversation_ids: idsOf("conversation"),
        account_ids: idsOf("account"),
        note: note.trim(),
      });
      return { told: `Shared into ${count} conversation(s).`, outcome: { channel: "chat", result: reply } };
    });

  const rowOf = (choice: Chosen, about: string) => ({
    id: choice.id,
    text: choice.text,
    sign: choice.sign,
    about,
    chosen: isChosen(choice.kind, choice.id),
    onChoose: () => toggle(choice),
  });
  const conversationRows = conversations.map(({ conversation_id: id, kind, title, member_count, firm }) => {
    const isGroup = kind === "group";
    const sign = isGroup ? "conversations" : "chat";
    const choice: Chosen = { kind: "conversation", id, text: title, sign, label: firm };
    return rowOf(choice, isGroup ? `GROUP · ${member_count || ""}` : firm || "CHAT");
  });
  const accountRows = accounts.map(({ account_id: id, name, label }) =>
    rowOf({ kind: "account", id, text: name, label }, label),
  );
  const isEmpty = found.answer !== undefined && conversationRows.length + accountRows.length === 0;

  return (
    <div className={styles.form}>
      <TextField
        label="Filter recipients"
        labelHidden
        autoComplete="off"
        placeholder="Filter conversations, groups, or authorized contacts…"
        value={filter}
        onChange={({ target }) => setFilter(target.value)}
      />
      {chosen.length > 0 ? (
        <ChosenRecipients
          label="To"
          chosen={[...chosenOf("conversation"), ...chosenOf("account")].map(({ kind, id, text, sign, label }) => ({
            id: `${kind} ${id}`,
            sign,
            text: label ? `${text} · ${label}` : text,
          }))}
          onRemove={(key) => setChosen(chosen.filter(({ kind, id }) => `${kind} ${id}` !== key))}
        />
      ) : null}
      <FoundRows
        heading={conversationRows.length > 0 ? "CONVERSATIONS & GROUPS" : undefined}
        waiting={found.loading ? "Loading conversations and contacts…" : ""}
        error={found.error}
        nothing={isEmpty ? "No matching conversations or recipients." : ""}
        rows={found.loading ? [] : conversationRows}
      />
      {accountRows.length > 0 && !found.loading ? <FoundRows heading="PEOPLE & DESKS" rows={accountRows} /> : null}
      <TextAreaField
        label="Note"
        labelHidden
        maxLength={SHARE_NOTE_MAX}
        placeholder="Add an optional note with this shared card…"
        value={note}
        onChange={({ target }) => setNote(target.value)}
      />
      <PortalButton primary disabled={sharing || chosen.length === 0} onClick={share}>
        {sharing ? "Sharing…" : "Share in Chat"}
      </PortalButton>
    </div>
  );
}
