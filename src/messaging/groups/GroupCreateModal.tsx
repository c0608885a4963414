/*
 * A dialog that gathers a name, a scope and a set of people, then asks for a new group and hands
 * its id to the parent. Scope and settled search text form the key under which candidates are
 * loaded; the answer feeds the rows, the scope buttons and the limit on clients. Clicking a row
 * goes through toggle, which adds or removes that person in the local choice, and nothing is sent
 * until create runs. Refused choices and failed requests share one error strip.
 */
import { useState } from "react";
import { useAction } from "../../session/actions/useAction";
import { useLoaded } from "../../session/loading/useLoaded";
import { failureText } from "../../session/requests/replyFailure";
import { Dialog } from "../../ui/dialogs/Dialog";
import { TextField } from "../../ui/fields/Field";
import { FoundRows } from "../../ui/lists/FoundRows";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { WordButton } from "../../ui/primitives/WordButton";
import { useSettled } from "../../ui/timing/useSettled";
import { ChosenRecipients } from "../../vault/sharing/ChosenRecipients";
import {
  createGroup,
  fetchGroupCandidates,
  type GroupCandidate,
  type GroupScope,
  mayAskForGroups,
} from "./groupRequests";
import styles from "./groups.module.css";

interface GroupCreateModalProps {
  open: boolean;
  onClose: () => void;
  /**
   * Gets the new conversation's id, and is called before onClose.
   */
  onCreated: (cid: string) => void;
}

/** Makes a group of people that the member may write to. Closed without it, what was entered is kept. */
export function GroupCreateModal({ open, onClose, onCreated }: GroupCreateModalProps) {
  const [title, setTitle] = useState("");
  const [scope, setScope] = useState<GroupScope>("external");
  const [search, setSearch] = useState("");
  // Whole candidates are kept, not just ids, so that names can still be shown when a later search
  // no longer lists them.
  const [chosen, setChosen] = useState<readonly GroupCandidate[]>([]);
  // Kept apart from the action's own error because no request is involved; the strip shows this
  // one first.
  const [tooMany, setTooMany] = useState("");
  const creating = useAction();
  // Trimmed before it settles, so a space typed after "ann" leaves the query, and the key built
  // from it, unchanged.
  const query = useSettled(search.trim(), search.trim() ? 130 : 10);
  // Null while the dialog is closed or groups may not be asked for, so nothing is loaded then.
  // Otherwise scope and query both count: "external ann" and "org ann" are separate questions.
  const asked = open && mayAskForGroups() ? `${scope} ${query}` : null;
  const found = useLoaded(
    asked,
    async (signal) => {
      try {
        // The answer is marked with the scope it was asked in, because keepsLast can leave an
        // older answer in place after the scope has changed.
        return { ...(await fetchGroupCandidates(query, scope, signal)), scope };
      } catch (failure) {
        throw new Error(failureText(failure, "Unable to load group participants."));
      }
    },
    { keepsLast: true },
  );
  const list = found.answer;
  /** Until they are there, people of the other scope could be chosen for a group that isn't theirs. */
  const accounts = list?.scope === scope ? list.accounts : undefined;
  // Read from list and not from accounts, so the scope buttons stay in place while the other
  // scope's people are still loading.
  const offersOrganisation = list?.org_scope_available && list.can_create_org_group;

  const clear = () => {
    setTooMany("");
    creating.clear();
  };
  const toggle = (candidate: GroupCandidate) => {
    clear();
    // If the person was chosen, the filtered list is shorter: three chosen become two, and that is
    // the new choice. This comes before the limit on clients, so taking somebody out is never
    // refused.
    const others = chosen.filter(({ account_id }) => account_id !== candidate.account_id);
    if (others.length < chosen.length) return setChosen(others);
    // With a limit of 1 and one client chosen, clicking another client makes this true: the choice
    // stays as it is and the message appears. Somebody of another role is still added.
    const isSecondClient =
      list?.max_clients_per_group === 1 &&
      candidate.role === "client" &&
      chosen.some(({ role }) => role === candidate.role);
    if (isSecondClient) setTooMany("An agent group may include at most one client alongside Zorv Qent.");
    else setChosen([...chosen, candidate]);
  };
  // People are chosen from one scope's list, so the choice starts empty again with the new scope;
  // title and search text stay.
  const choose = (next: GroupScope) => {
    clear();
    setScope(next);
    setChosen([]);
  };
  const create = () => {
    // tooMany stands before the action's error in the strip, so an old one would hide what this
    // attempt has to say.
    setTooMany("");
    creating.run(async () => {
      if (!title.trim()) throw new Error("Enter a group name.");
      if (chosen.length === 0) throw new Error("Select at least one participant.");
      const cid = await createGroup(
        title,
        scope,
        chosen.map(({ account_id }) => account_id),
      );
      // Reached only once the group exists. If createGroup fails, title and choice are still there
      // for another attempt.
      setTitle("");
      setChosen([]);
      onCreated(cid);
      onClose();
      return undefined;
    }, "Could not create group conversation.");
  };

  // Stands below all hooks, since React needs them called in the same order whether the dialog is
  // open or not.
  if (!open) return null;
  const rows = (accounts ?? []).map((candidate) => ({
    id: candidate.account_id,
    text: candidate.name,
    about: candidate.label,
    chosen: chosen.some(({ account_id }) => account_id === candidate.account_id),
    onChoose: () => toggle(candidate),
    "data-testid": `group-candidate-${candidate.account_id}`,
  }));
  return (
    <Dialog
      label="Create group conversation"
      overline="Group Messaging"
      title="New Group Conversation"
      onClose={onClose}
      data-testid="group-create-modal"
    >
      <div className={styles.form}>
        <TextField
          label="Group name"
          labelHidden
          focusOnOpen
          autoComplete="off"
          maxLength={160}
          placeholder="Group name (e.g. DIFC Penthouse Deal Room)…"
          data-testid="group-create-title"
          value={title}
          onChange={({ target }) => setTitle(target.value)}
        />
        {offersOrganisation ? (
          <div className={styles.ways}>
            {(["org", "external"] as const).map((each) => (
              <WordButton
                key={each}
                aria-pressed={scope === each}
                data-testid={`group-scope-${each}`}
                onClick={() => choose(each)}
              >
                {each === "org" ? `${list.org_name ?? "Organisation"} Team` : "Zorv Qent Supervised"}
              </WordButton>
            ))}
          </div>
        ) : null}
        {scope === "external" && list?.house_supervised ? (
          <p className={styles.note}>Zorv Qent Deal Desk automatically supervises external partner groups.</p>
        ) : null}
        <TextField
          label="Search participants"
          labelHidden
          autoComplete="off"
          placeholder="Search authorized participants…"
          data-testid="group-create-search"
          value={search}
          onChange={({ target }) => setSearch(target.value)}
        />
        {chosen.length > 0 ? (
          <ChosenRecipients
            label="With"
            chosen={chosen.map(({ account_id: id, name, label }) => ({
              id,
              text: label ? `${name} · ${label}` : name,
            }))}
            onRemove={(id) => {
              // Taking somebody out may remove the very reason for the message, so it goes as
              // well.
              clear();
              setChosen(chosen.filter(({ account_id }) => account_id !== id));
            }}
          />
        ) : null}
        <FoundRows
          waiting={found.loading && !accounts ? "Loading participants…" : ""}
          error={found.error}
          nothing={!found.loading && !found.error && rows.length === 0 ? "No matching participants." : ""}
          rows={rows}
        />
        <div data-testid="group-create-error">
          <ErrorStrip>{tooMany || creating.told.error}</ErrorStrip>
        </div>
        <PortalButton
          primary
          disabled={creating.busy || !title.trim() || chosen.length === 0}
          data-testid="group-create-submit"
          onClick={create}
        >
          {creating.busy ? "Creating Group…" : "Create Group"}
        </PortalButton>
      </div>
    </Dialog>
  );
}
