/*
 * Lays out the planning of one project, with its blueprint, draft controls and, where there is
 * one, its own conversation. The parts share no state through props beyond `desk` and `own`: each
 * subscribes to what it shows, and changes go back through the desk or the conversation. `own`
 * decides the layout; without it there is neither a conversation nor a confirmation here, only the
 * blueprint. Typed words and the confirmation go to the Corporate Desk as turns, while voice
 * transcripts and tool results are added to the messages directly and the project is then saved.
 */
import { useState, useSyncExternalStore } from "react";
import { extractWebResults } from "../../chat/webResults/webResultsPayload";
import { ThinkingIndicator } from "../../chat/widgets/ThinkingIndicator";
import type { VoiceToolEvent, VoiceTranscriptEvent } from "../../meetings/voice/liveVoiceFrames";
import { TalkToQentButton } from "../../meetings/voice/TalkToQentButton";
import { asRecord, asText, firstText } from "../../session/requests/replyFields";
import { Choice } from "../../ui/fields/Choice";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { WordButton } from "../../ui/primitives/WordButton";
import { useNarrowWindow } from "../../ui/window/useNarrowWindow";
import type { AnswerParts } from "../../workspace/conversation/answerPart";
import { OpenItemsStrip } from "../../workspace/openItems/OpenItemsStrip";
import { awaitsConfirmation } from "../blueprint/blueprintStage";
import { closeOpenEditors, useUnsavedEditors } from "../blueprint/editors/openEditors";
import { CorporateThread, questionPart } from "../conversation/CorporateThread";
import { sendCorporateTurn, takeCorporateWords } from "../conversation/sendCorporateTurn";
import { activeBlueprint, type BlueprintRecord } from "../drafts/blueprintStore";
import { WORKING_DRAFT } from "../drafts/draftUpdates";
import { saveProjectSoon } from "../drafts/projectActions";
import { putProjectAside, saveBeforeClosing } from "../drafts/projectChoices";
import type { ProjectDesk } from "../drafts/projectDesk";
import { useProject } from "../drafts/useProjectDesk";
import styles from "./BuildTab.module.css";
import { DraftControls } from "./DraftControls";
import { ProjectBlueprint } from "./ProjectBlueprint";
import { SavedDraftBanner } from "./SavedDraftBanner";
import type { OwnWorkspace } from "./workspaceProject";

interface BuildTabProps {
  desk: ProjectDesk;
  /** Its own conversation; without one, the project belongs to that beside it. */
  own?: OwnWorkspace;
  /** How the member is described to the model. */
  roleLabel: string;
  /**
   * Offered as a link where the tab has no conversation of its own. Where it has one, it is called
   * when a voice tool names a panel that isn't in `TABS`.
   */
  onOpenFullWorkspace?: () => void;
}

/**
 * Goes out as the text of an ordinary turn when the member presses the confirm button, so it is
 * worded as the member's own statement.
 */
const CONFIRM =
  "I confirm the requirements gathered so far. Please generate the complete Project Blueprint with tailored delivery approach and phased milestones.";

/**
 * A project without an active blueprint has nothing to confirm, so null counts as not ready.
 */
const canConfirm = (record: BlueprintRecord) => {
  const blueprint = activeBlueprint(record);
  return blueprint !== null && awaitsConfirmation(blueprint);
};

/** A project as it is planned: the conversation with the Corporate Desk, and the blueprint that comes of it. */
export function BuildTab({ desk, own, roleLabel, onOpenFullWorkspace }: BuildTabProps) {
  // Counts only with `own`; otherwise the choice isn't offered and `data-half` is fixed to
  // "paper".
  const [half, setHalf] = useState<"talk" | "paper">("talk");
  // Undefined while there is no blueprint, and the label then has no figure. The check is against
  // undefined and not for a falsy value, so a blueprint at 0 still reads "BLUEPRINT (0%)".
  const completeness = useProject(desk, ({ blueprint }) => blueprint?.completeness);
  // What opens or closes a project goes with it.
  const place = useFocusKept<HTMLDivElement>(useProject(desk, ({ project }) => project));
  // A `tabIndex` of -1 lets code move the focus to this element without making it a stop for the
  // Tab key.
  return (
    <div ref={place} tabIndex={-1} className={styles.build} data-half={own ? half : "paper"}>
      <OpenBlueprint desk={desk} />
      <SavedDraftBanner desk={desk} isForGood />
      <div className={styles.line}>
        <DraftControls desk={desk} />
        {own ? (
          <span className={styles.halves}>
            <Choice
              label="Shown"
              choices={[
                { id: "talk", label: "CONVERSATION" },
                { id: "paper", label: completeness === undefined ? "BLUEPRINT" : `BLUEPRINT (${completeness}%)` },
              ]}
              chosen={half}
              onChoose={setHalf}
            />
          </span>
        ) : (
          <span className={styles.acts}>
            <span className={styles.caption}>GUIDED BY YOUR MAIN CORPORATE CONVERSATION</span>
            {onOpenFullWorkspace ? <WordButton onClick={onOpenFullWorkspace}>OPEN FULL WORKSPACE →</WordButton> : null}
          </span>
        )}
      </div>
      {own ? <Confirmation desk={desk} own={own} roleLabel={roleLabel} /> : null}
      <div className={styles.halvesOfDesk}>
        {own ? (
          <section aria-label="Conversation" className={styles.talk}>
            <Conversation desk={desk} own={own} roleLabel={roleLabel} onOpenFullWorkspace={onOpenFullWorkspace} />
          </section>
        ) : null}
        <div className={styles.paper}>
          <ProjectBlueprint desk={desk} />
        </div>
      </div>
    </div>
  );
}

/** The project under way as an open item, to be put aside. */
function OpenBlueprint({ desk }: { desk: ProjectDesk }) {
  const blueprint = useProject(desk, (record) => record.blueprint);
  const draftId = useProject(desk, (record) => record.draftId);
  // Having a `submittedId` is what makes a project submitted. It changes the badge and also takes
  // away the save before closing, which is null from then on.
  const isSubmitted = useProject(desk, ({ submittedId }) => submittedId !== null);
  // Looked up by the draft's real id, which may be null, and not by the `id` made below for the
  // strip. `closeOpenEditors` is given the same value, so the two must stay alike.
  const isUnsaved = useUnsavedEditors(draftId);
  if (!blueprint) return null;
  // A project that has no draft id yet still needs one in the strip, where `activeId` and the
  // single item must agree.
  const id = draftId ?? WORKING_DRAFT;
  return (
    <OpenItemsStrip
      ariaLabel="Active corporate blueprint"
      activeId={id}
      items={[
        {
          id,
          kind: "blueprint",
          label: blueprint.title || "Working Project Blueprint",
          badge: isSubmitted ? "SUBMITTED" : "DRAFT",
          hasUnsavedChanges: isUnsaved,
          onSaveBeforeClose: isSubmitted ? null : () => saveBeforeClosing(desk),
        },
      ]}
      onClose={(_id, _next, { discarded }) => {
        // The editors are closed here only when the member gives up their changes; the project is
        // put aside in either case.
        if (discarded) closeOpenEditors(draftId);
        putProjectAside(desk);
      }}
    />
  );
}

/**
 * `Required` takes the question mark off `own`, so these components can only be rendered once
 * `BuildTab` has checked that there is a conversation.
 */
type TalkProps = Required<Pick<BuildTabProps, "desk" | "own" | "roleLabel">>;

/** The way on from the requirements to the whole blueprint. */
function Confirmation({ desk, own, roleLabel }: TalkProps) {
  const isReady = useProject(desk, canConfirm);
  // Two subscriptions, one inside the other: the first follows which conversation is current, the
  // second that conversation's own busy state. If another conversation takes its place, the button
  // follows the new one.
  const { busy: isBusy } = useSyncExternalStore(own.talk.subscribe, own.talk.get);
  const busy = useSyncExternalStore(isBusy.subscribe, isBusy.get);
  // Stays below the hooks, since React needs the same hooks in the same order at every render,
  // ready or not.
  if (!isReady) return null;
  return (
    <div className={styles.line}>
      <p className={styles.ready}>
        Ready to turn your confirmed requirements into a complete Project Blueprint with phased milestones?
      </p>
      <PortalButton
        primary
        disabled={busy}
        onClick={() => void sendCorporateTurn(desk, own.talk, { text: CONFIRM, mayDesign: true, roleLabel })}
      >
        CONFIRM & GENERATE BLUEPRINT
      </PortalButton>
    </div>
  );
}

/**
 * One line for each value that `hiddenPart` can have, by the same two names as `streamingStage` in
 * the reply parser.
 */
const WRITES = { questions: "Preparing discovery questions…", blueprint: "Updating Project Blueprint…" };

/**
 * `hiddenPart` comes after the spread, so it wins over one of that name in `questionPart`. The
 * thinking indicator shows only until the first words are there; the status line stays as long as
 * a part is hidden.
 */
const answerParts: AnswerParts = {
  ...questionPart,
  // The words of a reply may be there long before the rest, and until then nothing else can be asked.
  hiddenPart: ({ message: { hiddenPart, text, ts, activity } }) =>
    hiddenPart ? (
      <>
        {text ? null : <ThinkingIndicator startedAt={ts} label={activity} />}
        <p role="status" className={styles.writes}>
          ◆ {WRITES[hiddenPart]}
        </p>
      </>
    ) : null,
};

/**
 * The panels that open as a tab of the host. The names must be in lower case, because a tool's
 * panel is lowered before it is compared.
 */
const TABS = ["build", "mandates", "proposals", "projects"] as const;

/**
 * Shows the project's conversation and takes in words by two ways. Typed text goes through
 * `takeCorporateWords` with its context, while what is spoken, and what voice tools report, is
 * written into the messages without sending a turn. The voice handlers ask `own.talk` for the
 * conversation when they are called, so a late event lands in the one that is current then and not
 * in the one last rendered.
 */
function Conversation({
  desk,
  own,
  roleLabel,
  onOpenFullWorkspace,
}: TalkProps & Pick<BuildTabProps, "onOpenFullWorkspace">) {
  const conversation = useSyncExternalStore(own.talk.subscribe, own.talk.get);
  // Null until the project has a draft; the voice button then gets undefined, as if no
  // conversation id had been passed.
  const draftId = useProject(desk, (record) => record.draftId);
  const narrow = useNarrowWindow();
  const say = (text: string) => {
    // A tool may report neither a summary nor a result, and an empty message must not appear for
    // it.
    if (!text) return;
    own.talk.get().messages.append({ who: "desk", text });
    saveProjectSoon(desk);
  };
  // Keeps one message for each stretch of speech. After "Send the", a transcript "Send the quote"
  // from the same speaker begins with the old text and replaces it; other words, or the other
  // speaker, start a new message. Only messages marked `liveVoice` are rewritten, so typed ones
  // are never overwritten.
  const hearVoice = ({ role, text }: VoiceTranscriptEvent) => {
    const { messages } = own.talk.get();
    const who = role === "user" ? "member" : "desk";
    // Trimmed before the comparison, because a leading space would make a grown transcript look
    // like a new one. One that is blank adds no message.
    const said = text.trim();
    const last = messages.all().at(-1);
    // A transcript that grows comes whole each time.
    if (last?.liveVoice && last.who === who && said.startsWith(last.text)) messages.patch(last.localId, { text: said });
    else if (said) messages.append({ who, text: said, liveVoice: true });
    saveProjectSoon(desk);
  };
  const followTool = (done: VoiceToolEvent) => {
    // The panel's name is looked for under three keys of the event and then in its payload. If all
    // are empty, nothing is opened and only the report below is left.
    const panel =
      firstText(done, "opened_panel", "open_workspace_panel", "panel_id") || asText(asRecord(done.payload).panel_id);
    // "Mandates" finds the tab "mandates"; a name outside the list, such as "vault", finds none
    // and opens the full workspace instead.
    const tab = TABS.find((id) => id === panel.toLowerCase());
    if (tab) desk.host.tab.set(tab);
    else if (panel) onOpenFullWorkspace?.();
    // Web results get a fixed sentence in place of the tool's own summary.
    say(extractWebResults(done) ? "Retrieved external web sources." : firstText(done, "summary", "result"));
  };
  return (
    <CorporateThread
      // Another project's conversation begins at its own end.
      key={conversation.messages.ids()[0]}
      conversation={conversation}
      speaker="YOU"
      parts={answerParts}
      draft="corporate-workspace"
      placeholder={
        narrow
          ? "Ask Corporate…"
          : "Describe your mandate, procurement, company setup, or AI project… (type @ to reference Vault or blueprints)"
      }
      maxHeight={narrow ? 132 : 168}
      sendLabel={narrow ? "" : "SEND"}
      onSend={(text, context) => takeCorporateWords(desk, own.talk, { text, context, roleLabel })}
      tools={
        <TalkToQentButton
          iconOnly
          houseMode="corporate"
          convId={draftId ?? undefined}
          onTranscript={hearVoice}
          onTool={followTool}
          onApproval={(asked) =>
            say(`APPROVAL REQUIRED: ${firstText(asked, "summary", "title") || "Stage approval required."}`)
          }
        />
      }
    />
  );
}
