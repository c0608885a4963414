/*
 * Shows a client's private invitations as a searchable book, with a comparison table and a dossier
 * for the one that is opened. The list comes from the shared house records, is turned into typed
 * invitations, narrowed by the search and handed to the shell as rows or grouped cards. Saving and
 * passing go through one set of actions that is given reload, and the dossier also reloads the
 * list when something changes there. Comparison keeps only ids, so the compared invitations are
 * looked up in the latest list on each render.
 */
import { useCallback, useDeferredValue, useMemo, useState } from "react";
import { InventoryBookShell } from "../../inventory/book/InventoryBookShell";
import { Outcome } from "../../session/actions/Outcome";
import type { ClientProfile } from "../../session/clientProfile";
import { useHouseRecords } from "../../session/loading/houseRecords";
import { type LayoutView, LayoutViewToggle } from "../../ui/lists/LayoutViewToggle";
import { useAskedRecord } from "../../ui/lists/useOpenedRecord";
import { DiamondGlyph } from "../../ui/primitives/DiamondGlyph";
import { WordButton } from "../../ui/primitives/WordButton";
import { clientInvitations } from "../records/clientLists";
import { InvitationCard } from "./InvitationCard";
import { InvitationCompareTable } from "./InvitationCompareTable";
import { InvitationDossier } from "./InvitationDossier";
import type { InvitationPane } from "./InvitationResponse";
import { type InvitationActs, InvitationRow } from "./InvitationRow";
import {
  INVITATION_DISCLAIMER,
  INVITATION_GROUPS,
  inGroup,
  isPending,
  type PrivateInvitation,
  readInvitation,
} from "./invitationRecords";
import styles from "./invitations.module.css";
import { type InvitationSearch, narrowInvitations } from "./narrowInvitations";
import { useInvitationActions } from "./useInvitationActions";

interface PrivateInvitationsPanelProps {
  client: Pick<ClientProfile, "id">;
  /** An invitation to open at once. */
  initialId?: string;
  /** Counts every asking for the panel: the same invitation asked for again opens again. */
  seq?: number;
}

/**
 * A pane is given when the comparison table asks for information: the dossier then opens on
 * "info". Id and pane together form the dossier's key, so asking with another pane mounts it anew
 * and its initial pane takes effect.
 */
interface OpenedInvitation {
  id: string;
  pane?: InvitationPane;
}

/** More than a screen holds. */
const SEEN_AT_ONCE = 12;

const NOT_RETRIEVED = "Invitations could not be retrieved. Try again.";
const NONE_YET =
  "Nothing is with you at present. When an opportunity clears the desk's review against one of your requirements, the invitation arrives here first.";

/**
 * "all" is no group, and inGroup would answer false for it; the tab counts below therefore test
 * for it separately.
 */
const TABS = [{ id: "all", label: "All" }, ...INVITATION_GROUPS];

/** The homes that the House offers to this client alone: to compare, to shortlist and to answer. */
export function PrivateInvitationsPanel({ client, initialId, seq = 0 }: PrivateInvitationsPanelProps) {
  const { answer, loading, error, reload } = useHouseRecords(clientInvitations, client.id, { anew: true });
  // Stays undefined until there is an answer, which differs from an empty list. The first means
  // loading or failure, the second that nothing is with the client, and the counts, the loading
  // sign and the empty message depend on telling them apart.
  const invitations = useMemo(() => answer?.map(readInvitation), [answer]);
  const asked = initialId ? { id: initialId } : null;
  const { opened, open, close } = useAskedRecord<OpenedInvitation>(asked, seq);
  const [search, setSearch] = useState<InvitationSearch>({ tab: "all", savedOnly: false, beds: "", text: "" });
  const [layout, setLayout] = useState<LayoutView>("list");
  const [isComparing, setComparing] = useState(false);
  // Ids in the order they were picked. One that has since been passed or withdrawn may remain
  // here; it is filtered out where compared is worked out.
  const [chosen, setChosen] = useState<readonly string[]>([]);
  const { toggleSaved, ...actions } = useInvitationActions(reload);
  const change = (changed: Partial<InvitationSearch>) => setSearch((now) => ({ ...now, ...changed }));

  // Picks an id, or drops it if it was already picked. Because it works from the state handed to
  // the updater, it needs no dependencies and stays the same function throughout.
  const toggleCompared = useCallback(
    (id: string) => setChosen((ids) => (ids.includes(id) ? ids.filter((each) => each !== id) : [...ids, id])),
    [],
  );
  // The rows are memoised and take this object as a prop, so a new one on each render would redraw
  // the whole list. It stays the same only as long as open and toggleSaved do.
  const acts = useMemo<InvitationActs>(
    () => ({ open: (id) => open({ id }), toggleSaved, toggleCompared }),
    [open, toggleSaved, toggleCompared],
  );
  // Besides the picks, an open pass question and the last outcome must go. The outcome is shared:
  // outside comparison the footer shows it, so an old message would otherwise reappear there.
  const leaveComparison = () => {
    setComparing(false);
    setChosen([]);
    actions.askToPass(null);
    actions.clear();
  };

  // What was pressed or typed shows at once; a long list follows a moment later.
  const [wanted, face, isChoosing] = [
    useDeferredValue(search),
    useDeferredValue(layout),
    useDeferredValue(isComparing),
  ];
  const all = invitations ?? [];
  // Narrowed by the deferred search, while the fields and tabs show the immediate one. The memo
  // depends on the original value, not on all, which is a new array on each render while there is
  // no answer.
  const shown = useMemo(() => narrowInvitations(invitations ?? [], wanted), [invitations, wanted]);
  // Follows the order of picking and skips ids that are no longer in the list or no longer
  // pending. With b and a picked and a since passed, the result is b alone.
  const compared = chosen.flatMap((id) => all.find((each) => each.id === id && isPending(each)) ?? []);
  // What a row and a card have in common. Position 11 is still among the first and 12 is not.
  // Apart from the invitation these are plain booleans, so picking one leaves the other rows'
  // props equal and their memo holds.
  const entry = (invitation: PrivateInvitation) => ({
    invitation,
    first: shown.indexOf(invitation) < SEEN_AT_ONCE,
    isComparing: isChoosing,
    selected: isChoosing && chosen.includes(invitation.id),
  });

  // Tab and saved counts are taken from the whole list, not from the narrowed one, so they don't
  // move while the client types. Compare is offered from two pending invitations on, but once
  // comparing, the button stays even if fewer are left, or there would be no way out.
  return (
    <InventoryBookShell
      dataTestId="client-invitations-book"
      title="Private Invitations"
      subtitle="Opportunities selected for you by the desk"
      tabs={TABS.map(({ id, label }) => ({
        id,
        label,
        count: invitations?.filter((each) => id === "all" || inGroup(id, each)).length,
      }))}
      activeTab={search.tab}
      onTabChange={(tab) => change({ tab })}
      searchPlaceholder="Search project, community, unit type, ref..."
      searchValue={search.text}
      onSearchChange={(text) => change({ text })}
      showBedroomFilter
      bedroomFilter={search.beds}
      onBedroomFilterChange={(beds) => change({ beds })}
      savedOnly={search.savedOnly}
      savedCount={invitations?.filter(({ saved }) => saved).length}
      onToggleSavedOnly={() => change({ savedOnly: !search.savedOnly })}
      onRefresh={() => void reload()}
      refreshing={loading && invitations !== undefined}
      toolbarExtraSlot={
        <>
          <LayoutViewToggle mode={layout} onChange={setLayout} data-testid="client-invitations-view-toggle" />
          {isComparing || all.filter(isPending).length > 1 ? (
            <WordButton aria-pressed={isComparing} onClick={isComparing ? leaveComparison : () => setComparing(true)}>
              {isComparing ? "Leave compare" : "Compare"}
            </WordButton>
          ) : null}
        </>
      }
      compareSlot={
        isComparing ? (
          <InvitationCompareTable
            compared={compared}
            runningId={actions.runningId}
            passingId={actions.passingId}
            onAskToPass={actions.askToPass}
            onPass={actions.pass}
            onToggleSaved={toggleSaved}
            onAsk={(id) => open({ id, pane: "info" })}
            told={actions.told}
          />
        ) : null
      }
      items={shown}
      renderRow={(_item, { index }) => {
        // The shell's index counts within items, which is this same array. Both must stay the same
        // list, or a row would show another invitation.
        const invitation = shown[index];
        return invitation && <InvitationRow {...entry(invitation)} acts={acts} />;
      }}
      listSlot={
        face === "cards" ? (
          <div className={styles.groups}>
            {INVITATION_GROUPS.map(({ id, label }) => {
              // Grouped after narrowing, so under a tab such as "new" the other groups come out
              // empty and their headings are skipped.
              const group = shown.filter((each) => inGroup(id, each));
              if (group.length === 0) return null;
              return (
                <section key={id} aria-label={label}>
                  <h3>
                    <DiamondGlyph size={5} />
                    {label}
                  </h3>
                  <ul className={styles.cards}>
                    {group.map((invitation) => (
                      <InvitationCard key={invitation.id} {...entry(invitation)} acts={acts} />
                    ))}
                  </ul>
                </section>
              );
            })}
          </div>
        ) : undefined
      }
      loading={loading && !invitations}
      error={error && NOT_RETRIEVED}
      onRetry={() => void reload()}
      emptyMessage={invitations?.length === 0 ? NONE_YET : "No invitations match the active filters."}
      footerSlot={
        <>
          {isComparing ? null : (
            <div className={styles.outcome}>
              <Outcome told={actions.told} />
            </div>
          )}
          <p className={styles.disclaimer}>{INVITATION_DISCLAIMER}</p>
        </>
      }
      selectedId={opened?.id ?? null}
      onBackFromDossier={close}
      dossierSlot={
        opened && (
          <InvitationDossier
            key={`${opened.id} ${opened.pane}`}
            id={opened.id}
            initialPane={opened.pane}
            onClose={close}
            onChanged={() => void reload()}
          />
        )
      }
    />
  );
}
