/*
 * Draws the bar at the head of the conversation: the desk's name and, while the conversation is
 * wide, the actions for the whole of it. What it shows comes from the terminal store through
 * `useTerminal`, so a change of mode or panel draws it again, while its buttons write to the same
 * store or call the desk around it. The project reminder stands apart in its own component, which
 * reads the project from the desk and is mounted only in the corporate mode. Both components need
 * the concierge's context around them, because `useConciergeDesk` throws without it.
 */
import { use } from "react";
import { activeBlueprint, activeDraftId, isDraftDismissed } from "../../../corporate/drafts/blueprintStore";
import { discardBlueprintDraft, dismissBlueprint, resumeBlueprint } from "../../../corporate/drafts/projectActions";
import { SavedBlueprintControl } from "../../../corporate/drafts/SavedBlueprintControl";
import { useProject } from "../../../corporate/drafts/useProjectDesk";
import { SpacedLabel } from "../../../ui/primitives/SpacedLabel";
import { WordButton } from "../../../ui/primitives/WordButton";
import { useBriefly } from "../../../ui/timing/useBriefly";
import { pageHasPanel } from "../../../workspace/panels/pageViews";
import { changeConcierge, modeInForce } from "../../state/terminalStore";
import { useTerminal, useTerminalStore } from "../../state/useTerminal";
import { BLUEPRINT_PANEL } from "../blueprint/conciergeProject";
import { useConciergeDesk } from "../conciergeDesk";
import { followPanelRequest, openPanel, setPanelOpen } from "../state/openPanelRequests";
import styles from "./ConciergeHeader.module.css";
import { NarrowConversation } from "./narrowConversation";
import { INTELLIGENCE } from "./suggestions";
import { transcriptActions, transcriptTitle } from "./transcript";

/**
 * The `key` has two uses that must agree: the header asks `pageHasPanel` for it before it offers
 * the button, and `openPanel` gets the whole object.
 */
export const QUOTES = { type: "custom", key: "corporate_quotes", title: "Corporate Projects & Quotations" } as const;

/** The project that the member hasn't submitted yet, until they don't want to be reminded of it. */
function SavedBlueprint() {
  const { blueprint } = useConciergeDesk();
  // The project under way goes before the stored one, which is shown only when none is active.
  const project = useProject(blueprint, (record) => activeBlueprint(record) ?? record.savedDraft);
  const draftId = useProject(blueprint, (record) => activeDraftId(record) ?? record.savedDraft?.id);
  const isDismissed = useProject(blueprint, isDraftDismissed);
  // Stands below the hooks, since React needs the same hooks in each render. Without a page that
  // has the blueprint panel there is nowhere to resume the project, so the reminder stays away.
  if (!project || isDismissed || !pageHasPanel(BLUEPRINT_PANEL)) return null;
  return (
    <SavedBlueprintControl
      title={project.title}
      draftId={draftId}
      onResume={() => resumeBlueprint(blueprint)}
      onDismiss={() => dismissBlueprint(blueprint)}
      onDiscard={() => discardBlueprintDraft(blueprint)}
    />
  );
}

/** Names the desk that the member speaks with, and what can be done with the whole conversation. */
export function ConciergeHeader({ onSave }: { onSave: () => void }) {
  const store = useTerminalStore();
  const { startConversation } = useConciergeDesk();
  const isOffice = useTerminal(modeInForce) === "corporate";
  const panelOpen = useTerminal(({ concierge }) => concierge.panel.open);
  // Comes from `Conversation`, which takes it from its own element and not from the window, so an
  // open panel can make the header narrow in a wide window.
  const narrow = use(NarrowConversation);
  const [copied, tellCopied] = useBriefly();
  const startAtHome = () => {
    startConversation();
    // Set after `startConversation`, so that the home board shows whatever that call did with
    // `home`.
    changeConcierge(store, { home: true });
  };
  // A narrow header drops the whole group of actions. It keeps one button at most, for the
  // intelligence panel, and at the corporate desk not even that.
  return (
    <header className={styles.head}>
      <SpacedLabel>
        {isOffice ? (
          <>
            Corporate Desk <span>· AI engineering, international structuring & private mandates</span>
          </>
        ) : (
          <>
            The Concierge <span>· speak plainly, show anything — the House will structure it</span>
          </>
        )}
      </SpacedLabel>
      {narrow && !isOffice && pageHasPanel(INTELLIGENCE.id) ? (
        <WordButton
          sign="spark"
          title={`Open ${INTELLIGENCE.title}`}
          onClick={() => void followPanelRequest(store, INTELLIGENCE)}
        >
          RE INTELLIGENCE
        </WordButton>
      ) : null}
      {narrow ? null : (
        <div className={styles.actions}>
          {isOffice ? <SavedBlueprint /> : null}
          {isOffice && pageHasPanel(QUOTES.key) ? (
            <WordButton onClick={() => openPanel(store, QUOTES)}>CORPORATE PROJECTS & QUOTES</WordButton>
          ) : null}
          <span className={styles.group}>
            <WordButton onClick={startAtHome}>+ NEW CHAT</WordButton>
            <WordButton aria-pressed={panelOpen} onClick={() => setPanelOpen(store, !panelOpen)}>
              PANEL
            </WordButton>
          </span>
          <span className={styles.group}>
            {transcriptActions(store, transcriptTitle(store), tellCopied).map(({ label, onClick }) => (
              <WordButton key={label} quiet onClick={onClick}>
                {/* As wide as the word that it stands for, so that nothing moves. */}
                {label === "COPY" && copied ? "DONE" : label}
              </WordButton>
            ))}
            <WordButton quiet onClick={onSave}>
              SAVE
            </WordButton>
          </span>
        </div>
      )}
    </header>
  );
}
