/*
 * Shows a group's controls and the cards shared in a conversation, both read from the details that
 * the parent passes in. Admins can rename the group, change roles, and remove or add people;
 * leaving is offered to whoever has an account id here. Changes to the group go out as requests,
 * after which the parent is asked to reload, and the new details come back down as props. No copy
 * of the members is held here, so rows and rights follow those details. All actions share one busy
 * flag and one error strip.
 */
import { useState } from "react";
import { useAction } from "../../session/actions/useAction";
import { useLoaded } from "../../session/loading/useLoaded";
import { asText } from "../../session/requests/replyFields";
import { asId, listOf, oneOf, record } from "../../session/requests/replyRecords";
import { TextField } from "../../ui/fields/Field";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { useIntoView } from "../../ui/focus/useIntoView";
import { FoundRows } from "../../ui/lists/FoundRows";
import { SteadyRows } from "../../ui/lists/SteadyRows";
import { Part } from "../../ui/panels/Part";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { WordButton } from "../../ui/primitives/WordButton";
import { classNames } from "../../ui/styles/classNames";
import type { Conversation } from "../conversations/conversationRecords";
import { addGroupMember, changeGroupRole, fetchGroupCandidates, removeGroupMember, renameGroup } from "./groupRequests";
import styles from "./groups.module.css";
import { MessageCard } from "./MessageCard";
import { readSharedCard } from "./sharedCard";

/** What a group's settings need of the conversation's details. */
const readGroup = record({
  participants: listOf(record({ id: asId, name: asText, member_role: oneOf("member", "admin") })),
  cards: listOf(readSharedCard),
});

/** Whom an organisation's channel holds is not decided here. */
const CHANNELS = ["intra_org_department", "intra_org_announcement"];

interface AddMemberProps {
  conversation: Conversation;
  /**
   * Account ids already in the group. They are left out of the rows, and their number is part of
   * the loading key.
   */
  present: readonly string[];
  onAdd: (account: string) => void;
}

/**
 * Finds people who could join. It changes nothing itself: a click hands the account to the parent,
 * and the person leaves the rows once the reloaded details list them in present.
 */
function AddMember({ conversation, present, onAdd }: AddMemberProps) {
  const [filter, setFilter] = useState("");
  // A conversation that belongs to an organisation draws on that organisation's people, any other
  // on the external ones.
  const scope = conversation.org_id ? "org" : "external";
  // The number of people present is in the key so that candidates are asked for again after
  // somebody joins, even with the same filter.
  const found = useLoaded(
    `${conversation.id} ${present.length} ${filter.trim()}`,
    (signal) => fetchGroupCandidates(filter, scope, signal),
    { keepsLast: true },
  );
  // The row just clicked disappears once its person has joined, and keyboard focus would go with
  // it. The changed count marks that moment, and tabIndex -1 lets the wrapper take focus from
  // script.
  const kept = useFocusKept<HTMLDivElement>(present.length);
  // Turns true with the first answer, when there are rows to bring into view, and not again with
  // each letter typed.
  const inSight = useIntoView<HTMLDivElement>(found.answer !== undefined);
  // Without a name the House lists only whom the member knows, who may all be there.
  const none = filter.trim() ? "No matching participants." : "Type a name to find somebody else.";
  // Before the first answer this is empty too, which is why the "nothing" text also checks
  // found.answer: otherwise it would claim no matches while still loading.
  const others = (found.answer?.accounts ?? []).filter(({ account_id }) => !present.includes(account_id));
  return (
    <div ref={kept} tabIndex={-1} className={styles.kept}>
      <div ref={inSight} className={styles.form}>
        <TextField
          label="Filter people"
          labelHidden
          focusOnOpen
          autoComplete="off"
          placeholder="Filter people to add…"
          value={filter}
          onChange={({ target }) => setFilter(target.value)}
        />
        <FoundRows
          nothing={found.answer && others.length === 0 ? none : ""}
          rows={others.map(({ account_id, name, label }) => ({
            id: account_id,
            sign: "plus",
            text: name,
            about: label,
            onChoose: () => onAdd(account_id),
            "data-testid": `group-add-candidate-${account_id}`,
          }))}
        />
      </div>
    </div>
  );
}

interface GroupManageSectionProps {
  conversation: Conversation;
  /** The conversation's details as the House tells them. */
  context: unknown;
  /** The member's own account. */
  ownId: string;
  /** Reads the list of conversations and the details again. */
  onReload: () => Promise<unknown>;
  /**
   * Called once the member is out of the group; a failed request doesn't reach it.
   */
  onLeft: () => void;
}

/** A group's settings, for whom they are open, and all that was shared in the conversation. */
export function GroupManageSection({ conversation, context, ownId, onReload, onLeft }: GroupManageSectionProps) {
  const { id: cid, kind, title, channel_kind } = conversation;
  const { participants, cards } = readGroup(context);
  // Starts empty, with the present title only as the placeholder, so Rename stays disabled until
  // something is typed.
  const [name, setName] = useState("");
  // Adding somebody doesn't close the panel, so several people can be added one after another.
  const [isAdding, setIsAdding] = useState(false);
  const { run, busy, told } = useAction();
  // Rights come from the member's own entry: with ownId "a1" and that participant an "admin", the
  // rename form and member rows appear; as a "member" they see only errors and the way out.
  const isAdmin = participants.some(({ id, member_role }) => id === ownId && member_role === "admin");
  const kept = useFocusKept<HTMLUListElement>(participants.length);
  // Makes a change, waits for the reload, then calls done. The reload is part of the action, so
  // the buttons stay disabled until it ends: after a demotion nobody can press "Demote" again on a
  // row that still shows the old role.
  const act = (change: () => Promise<unknown>, done = () => {}) =>
    run(async () => {
      await change();
      // The change has already gone through, so a failed reload is swallowed; otherwise it would
      // be reported as "Action not permitted."
      await onReload().catch(() => {});
      done();
      return undefined;
    }, "Action not permitted.");
  // Leaving is the same request as removing somebody, with the member's own id. It doesn't go
  // through act, since there is no group of theirs left to reload; onLeft takes over instead.
  const leave = () =>
    run(async () => {
      await removeGroupMember(cid, ownId);
      onLeft();
      return undefined;
    }, "Action not permitted.");

  return (
    <>
      {kind === "group" && !CHANNELS.includes(channel_kind ?? "") ? (
        <Part title={`GROUP CONTROLS${isAdmin ? " · ADMIN" : ""}`} data-testid="group-manage-controls">
          <div className={styles.controls}>
            {isAdmin ? (
              <>
                <form
                  className={styles.rename}
                  onSubmit={(event) => {
                    // Without this the browser would submit the form itself and load a page anew.
                    event.preventDefault();
                    // A name of spaces alone goes no further. The field is emptied by done, so
                    // after a refusal the typed name is still there to try again.
                    if (name.trim())
                      act(
                        () => renameGroup(cid, name),
                        () => setName(""),
                      );
                  }}
                >
                  <TextField
                    label="Group name"
                    labelHidden
                    autoComplete="off"
                    maxLength={160}
                    placeholder={title ?? "Rename group…"}
                    data-testid="group-rename-input"
                    value={name}
                    onChange={({ target }) => setName(target.value)}
                  />
                  <PortalButton type="submit" disabled={busy || !name.trim()} data-testid="group-rename-submit">
                    Rename
                  </PortalButton>
                </form>
                <SteadyRows ref={kept} tabIndex={-1} className={classNames(styles.members, styles.kept)}>
                  {participants
                    .filter(({ id }) => id !== ownId)
                    .map(({ id, name: who, member_role: role }) => (
                      <li key={id}>
                        <span>
                          {who} <small>({role})</small>
                        </span>
                        <WordButton
                          disabled={busy}
                          onClick={() => act(() => changeGroupRole(cid, id, role === "admin" ? "member" : "admin"))}
                        >
                          {role === "admin" ? "Demote" : "Make Admin"}
                        </WordButton>
                        <WordButton
                          quiet
                          disabled={busy}
                          aria-label={`Remove ${who}`}
                          data-testid={`group-remove-member-${id}`}
                          onClick={() => act(() => removeGroupMember(cid, id))}
                        >
                          Remove
                        </WordButton>
                      </li>
                    ))}
                </SteadyRows>
                <WordButton
                  sign={isAdding ? undefined : "plus"}
                  aria-expanded={isAdding}
                  data-testid="group-add-member-toggle"
                  onClick={() => setIsAdding(!isAdding)}
                >
                  {isAdding ? "Close Add Member" : "Add Participant"}
                </WordButton>
                {isAdding ? (
                  <AddMember
                    conversation={conversation}
                    present={participants.map(({ id }) => id)}
                    onAdd={(account) => act(() => addGroupMember(cid, account))}
                  />
                ) : null}
              </>
            ) : null}
            <div data-testid="group-manage-error">
              <ErrorStrip>{told.error}</ErrorStrip>
            </div>
            {ownId ? (
              <WordButton quiet disabled={busy} data-testid="group-leave-btn" onClick={leave}>
                Leave Group
              </WordButton>
            ) : null}
          </div>
        </Part>
      ) : null}
      {cards.length > 0 ? (
        <Part title="SHARED PROPERTIES & VAULT DOCUMENTS" data-testid="conversation-shared-cards">
          <ul className={styles.cards}>
            {cards.map((card) => (
              <li key={card.message_id || `${card.ctype} ${card.ref_id}`}>
                <MessageCard card={card} />
              </li>
            ))}
          </ul>
        </Part>
      ) : null}
    </>
  );
}
