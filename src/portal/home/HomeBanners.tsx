/*
 * Stacks up to three banners above the home board: a running conversation, a saved blueprint and a
 * half-done workflow. `HomeBanners` decides which are shown and hands each its way to go on and
 * its way to be put aside. The conversation's dismissal is kept here, in tab storage and in state;
 * the draft's comes in with the board's props, and the workflow's goes through `useResumableTask`.
 * Discarding a draft is a separate path from dismissing it, with a question in between.
 */
import { type ReactNode, useState } from "react";
import { Outcome } from "../../session/actions/Outcome";
import { useAction } from "../../session/actions/useAction";
import { asNumber } from "../../session/requests/replyFields";
import { tabStorage } from "../../shell/browserStorage";
import { ConfirmBox } from "../../ui/dialogs/ConfirmBox";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { DiamondGlyph } from "../../ui/primitives/DiamondGlyph";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { SignButton, WordButton } from "../../ui/primitives/WordButton";
import styles from "./HomeBanners.module.css";
import shared from "./home.module.css";
import type { HomeSectionProps } from "./homeBoardProps";
import { type HeldTask, useResumableTask } from "./useResumableTask";

/**
 * Holds the signature of the dismissed situation, not a flag, so a changed conversation can show
 * its banner again.
 */
const DISMISSED_THREAD_KEY = "zq.dismissed.homeActiveChat";

interface BannerProps {
  /**
   * Also the accessible name of the section, by which the tests find the banner.
   */
  caption: string;
  title: string;
  children: ReactNode;
}

function Banner({ caption, title, children }: BannerProps) {
  return (
    <section className={styles.banner} aria-label={caption}>
      <p className={styles.said}>
        <span className={styles.lead}>
          <DiamondGlyph size={5} />
          <span className={shared.caption}>{caption}</span>
        </span>
        <span>{title}</span>
      </p>
      {children}
    </section>
  );
}

type ThreadBannerProps = Pick<HomeSectionProps, "activeMessageCount" | "isStreaming" | "onResumeThread" | "onEnter"> & {
  onDismiss: () => void;
};

/**
 * One chip at most is drawn: streaming wins over the message count, and a count of 0 draws none.
 * Without `onResumeThread` the banner falls back to `onEnter`.
 */
function ThreadBanner({ activeMessageCount = 0, isStreaming, onResumeThread, onEnter, onDismiss }: ThreadBannerProps) {
  return (
    <div className={styles.banner}>
      <button type="button" className={styles.resume} onClick={onResumeThread ?? onEnter}>
        <span className={styles.lead}>
          <DiamondGlyph size={5} />
          <span>
            <span className={shared.caption}>ACTIVE CONVERSATION ·</span> Resume Thread →
          </span>
        </span>
        {isStreaming ? <StatusChip>LIVE STREAMING</StatusChip> : null}
        {!isStreaming && activeMessageCount > 0 ? (
          <StatusChip tone="dim">
            {activeMessageCount} {activeMessageCount === 1 ? "MESSAGE" : "MESSAGES"}
          </StatusChip>
        ) : null}
        <span className={styles.way}>RETURN TO THREAD →</span>
      </button>
      <SignButton sign="close" label="Dismiss banner for this session" onClick={onDismiss} />
    </div>
  );
}

function DraftBanner(board: HomeSectionProps) {
  const { resumeDraft: draft, onResumeDraft, onOpenQuotes, onDiscardDraft } = board;
  // The parent keys this component by `draft.key`, so an open question doesn't carry over to a
  // draft with another key.
  const [asking, setAsking] = useState(false);
  const { run, busy, told } = useAction();
  // Stands below the hooks because React needs them called in the same order on each render, with
  // or without a draft.
  if (!draft) return null;
  // Kept within 0 to 100 for the caption: 140 reads as 100%, and a missing completeness counts as
  // 0.
  const scoped = Math.min(100, Math.max(0, asNumber(draft.completeness) ?? 0));
  const discard = () =>
    run(async () => {
      // There is no catch: the question closes either way, while a rejection still passes on to
      // `run`, which was given the words for a failure.
      try {
        await onDiscardDraft?.(draft);
      } finally {
        setAsking(false);
      }
      return undefined;
    }, "Unable to discard draft.");
  return (
    <Banner
      caption={`SAVED BLUEPRINT · ${scoped}% SCOPED`}
      title={`Resume Saved Blueprint: ${draft.title || "Corporate Project Blueprint"}`}
    >
      {asking ? (
        <div className={styles.question}>
          <ConfirmBox
            danger
            confirmLabel={busy ? "DISCARDING…" : "CONFIRM DISCARD"}
            cancelLabel="CANCEL"
            busy={busy}
            onConfirm={discard}
            onCancel={() => setAsking(false)}
          >
            Discard this saved blueprint?
          </ConfirmBox>
        </div>
      ) : (
        <div className={styles.ways}>
          {onResumeDraft ? <WordButton onClick={onResumeDraft}>RESUME BLUEPRINT →</WordButton> : null}
          {onOpenQuotes ? (
            <WordButton quiet onClick={onOpenQuotes}>
              PROJECTS & QUOTES
            </WordButton>
          ) : null}
          {onDiscardDraft ? (
            <WordButton quiet onClick={() => setAsking(true)}>
              DISCARD DRAFT
            </WordButton>
          ) : null}
          <SignButton
            sign="close"
            className={styles.close}
            label="Dismiss banner for this session (saved blueprint remains intact)"
            onClick={board.draft.dismiss}
          />
        </div>
      )}
      <Outcome told={told} />
    </Banner>
  );
}

interface TaskBannerProps {
  task: HeldTask;
  onResume: () => void;
  onDismiss: () => void;
}

function TaskBanner({ task: { step, total_steps, label }, onResume, onDismiss }: TaskBannerProps) {
  // Step 2 of 3 gives 67. The divisor is at least 1, so a total of 0 can't divide by zero, and a
  // step beyond the total stops at 100.
  const done = Math.min(100, Math.round((step / Math.max(1, total_steps)) * 100));
  return (
    <Banner caption={`IN-PROGRESS WORKFLOW · STEP ${step} OF ${total_steps}`} title={label}>
      <span
        role="progressbar"
        aria-label={label}
        aria-valuemin={0}
        aria-valuemax={100}
        aria-valuenow={done}
        className={styles.progress}
      >
        <i style={{ width: `${done}%` }} />
      </span>
      <div className={styles.ways}>
        <WordButton onClick={onResume}>RESUME WORKFLOW →</WordButton>
        <WordButton quiet onClick={onDismiss}>
          DISMISS
        </WordButton>
      </div>
    </Banner>
  );
}

/** What the member can go on with, above everything else. */
export function HomeBanners(board: HomeSectionProps) {
  const {
    hasActiveThread,
    activeMessageCount = 0,
    isStreaming,
    token,
    actorRole,
    clientId,
    isPrivateOffice,
    draft,
    onAsk,
    onEnter,
  } = board;
  // Read in an initializer, so storage is consulted on mount and not again on each render.
  const [dismissed, setDismissed] = useState(() => tabStorage.read(DISMISSED_THREAD_KEY));
  const [held, dropTask] = useResumableTask(token, actorRole, clientId);
  // A task without a desk is shown at both. One of the desk "corporate" shows at the Private
  // Office alone, one of another desk everywhere but there. A task of the other desk is merely
  // hidden: `held` keeps it for when the member switches back.
  const isFromHere = !held?.desk || (held.desk === "corporate") === isPrivateOffice;
  const task = isFromHere ? held : null;
  // Four messages at rest give "active:4:idle". Once dismissed, a fifth message or a starting
  // stream changes the string and the banner returns; if the stream ends with the count still at
  // 4, the old string matches and it hides again. Without a thread it is empty, which
  // `isThreadShown` rules out on its own.
  const signature = hasActiveThread ? `active:${activeMessageCount}:${isStreaming ? "live" : "idle"}` : "";
  const isThreadShown = signature !== "" && signature !== dismissed;
  const shown = [isThreadShown, draft.isShown, Boolean(task)];
  // The joined flags, such as "true false true", change whenever a kind of banner comes or goes.
  // The wrapper's `tabIndex` of -1 lets script put the focus there, though the Tab key passes it
  // by.
  const banners = useFocusKept<HTMLDivElement>(shown.join(" "));
  return (
    <div ref={banners} tabIndex={-1} className={styles.banners}>
      {isThreadShown ? (
        <ThreadBanner
          {...board}
          onDismiss={() => {
            // Storage carries the dismissal over to the next mount, state hides the banner now;
            // both are needed.
            tabStorage.write(DISMISSED_THREAD_KEY, signature);
            setDismissed(signature);
          }}
        />
      ) : null}
      {draft.isShown ? <DraftBanner key={draft.key} {...board} /> : null}
      {task ? (
        <TaskBanner
          task={task}
          onResume={() => (task.prompt ? onAsk?.(task.prompt) : onEnter?.())}
          onDismiss={dropTask}
        />
      ) : null}
    </div>
  );
}
