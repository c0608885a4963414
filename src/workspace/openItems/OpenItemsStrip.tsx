/*
 * Draws the open items as tabs and turns clicks and keys into onSelect and onClose calls; the list
 * itself belongs to the owner. The close button, Delete and Backspace all go through askToClose,
 * which either closes at once or sets guardedId, and that brings up UnsavedGuard. The guard's
 * answer comes back through the same close function, which works out the item to show next and
 * tells the owner how the closing went. The only state kept here is which item is being asked
 * about.
 */
import { type KeyboardEvent, type ReactNode, useRef, useState } from "react";
import { QuestionBox } from "../../ui/dialogs/ConfirmBox";
import { LEFT_AND_RIGHT, moveFocusByArrows } from "../../ui/focus/focusKeys";
import { useChosenInSight } from "../../ui/focus/useChosenInSight";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { classNames } from "../../ui/styles/classNames";
import { useSingleAction } from "../../ui/timing/useSingleAction";
import styles from "./OpenItemsStrip.module.css";
import {
  type OpenItemCloseInfo,
  type OpenItems,
  type OpenWorkspaceItem,
  resolveNextActiveItemOnClose,
} from "./openPanels";

interface OpenItemsStripProps {
  items?: OpenItems;
  /**
   * An item whose own active flag is set counts as active too, whatever this says.
   */
  activeId?: string | null;
  onSelect?: (id: string, item: OpenWorkspaceItem) => void;
  /** The owner then takes the item out of `items`. */
  onClose?: (id: string, nextId: string | null, how: OpenItemCloseInfo) => void;
  ariaLabel?: string;
  /** Stands at the end, and doesn't scroll with the tabs. */
  rightSlot?: ReactNode;
  testId?: string;
}

const nameOf = ({ label, id }: OpenWorkspaceItem) => label || id;

/** What the member has open, as a row of tabs. One with unsaved changes asks before it goes. */
export function OpenItemsStrip({
  items = [],
  activeId = null,
  onSelect,
  onClose,
  ariaLabel = "Open workspace items",
  rightSlot,
  testId = "open-items-strip",
}: OpenItemsStripProps) {
  // The list may hold empty entries; everything below works on this cleaned one.
  const shown = items.filter((item): item is OpenWorkspaceItem => Boolean(item));
  // Holds an id and not the item, so the guard shows the item's latest data and disappears if the
  // owner takes the item out meanwhile.
  const [guardedId, setGuardedId] = useState<string | null>(null);
  const guarded = shown.find(({ id }) => id === guardedId);
  const isActive = ({ id, active }: OpenWorkspaceItem) => Boolean(active) || id === activeId;
  // Falls back to the first tab when none is active, so there is still one to keep in sight and to
  // give the focus ref. That tab isn't marked as active.
  const current = shown.find(isActive) ?? shown[0];
  const row = useRef<HTMLDivElement>(null);
  const currentTab = useFocusKept<HTMLButtonElement>(shown.length);
  useChosenInSight(row, current?.id);
  // Has to stay below the hooks, which must run in the same order on each render, even when there
  // is nothing to show.
  if (shown.length === 0 && !rightSlot) return null;

  // The next item is worked out while the closing one is still in the list, since its place there
  // decides which neighbour follows.
  const close = (id: string, how: OpenItemCloseInfo) => {
    setGuardedId(null);
    onClose?.(id, resolveNextActiveItemOnClose(shown, id, activeId), how);
  };
  // Only an explicit false forbids closing; an item that leaves closable out can be closed. The
  // check is needed here although such a tab has no close button, because Delete and Backspace
  // arrive here as well. A tab without unsaved changes closes with both flags false, as nothing
  // was saved or discarded.
  const askToClose = ({ id, closable, hasUnsavedChanges }: OpenWorkspaceItem) => {
    if (closable === false) return;
    if (hasUnsavedChanges) setGuardedId(id);
    else close(id, { discarded: false, saved: false });
  };
  const onKeyDown = (event: KeyboardEvent, item: OpenWorkspaceItem) => {
    if (event.key === "Delete" || event.key === "Backspace") {
      event.preventDefault();
      askToClose(item);
    } else if (row.current) {
      // In each tab's group the opening button is the first child and the close button the second,
      // so the arrows step from tab to tab and skip the "×". Putting another element before the
      // opening button would break this.
      moveFocusByArrows(event, row.current.querySelectorAll("button:first-child"), LEFT_AND_RIGHT);
    }
  };

  return (
    <div className={styles.strip}>
      <div role="toolbar" aria-label={ariaLabel} data-testid={testId} className={styles.bar}>
        <div ref={row} className={styles.row}>
          {shown.map((item) => {
            const { id, badge, closable, hasUnsavedChanges } = item;
            return (
              // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a frame
              <div
                key={id}
                role="group"
                aria-label={nameOf(item)}
                className={classNames(styles.tab, isActive(item) && styles.active)}
              >
                <button
                  ref={item === current ? currentTab : undefined}
                  type="button"
                  data-testid={`open-item-${id}`}
                  aria-current={isActive(item) ? "true" : undefined}
                  className={styles.open}
                  onClick={() => onSelect?.(id, item)}
                  onKeyDown={(event) => onKeyDown(event, item)}
                >
                  {badge ? <small>{badge}</small> : null}
                  <span className={styles.label}>{nameOf(item)}</span>
                  {hasUnsavedChanges ? (
                    <span role="img" aria-label="Unsaved changes" title="Unsaved edits" className={styles.unsaved} />
                  ) : null}
                </button>
                {closable === false ? null : (
                  <button
                    type="button"
                    data-testid={`close-open-item-${id}`}
                    aria-label={`Close ${nameOf(item)}`}
                    title={`Close ${nameOf(item)}`}
                    className={styles.close}
                    onClick={() => askToClose(item)}
                  >
                    ×
                  </button>
                )}
              </div>
            );
          })}
        </div>
        {rightSlot}
      </div>
      {guarded ? (
        <UnsavedGuard
          key={guarded.id}
          item={guarded}
          onClose={(how) => close(guarded.id, how)}
          onCancel={() => setGuardedId(null)}
        />
      ) : null}
    </div>
  );
}

interface UnsavedGuardProps {
  item: OpenWorkspaceItem;
  onClose: (how: OpenItemCloseInfo) => void;
  onCancel: () => void;
}

/**
 * Asks about one item and ends in one of three ways: saved, discarded or cancelled. Saving is
 * offered only if the item brings onSaveBeforeClose; otherwise the member can discard or cancel.
 * The buttons are disabled while a save runs.
 */
function UnsavedGuard({ item, onClose, onCancel }: UnsavedGuardProps) {
  const [run, saving] = useSingleAction();
  const { onSaveBeforeClose } = item;
  const saveAndClose = () =>
    run(async () => {
      try {
        // The tab closes only after the save has resolved. A rejection skips onClose, so the guard
        // stays open with the changes still there.
        await onSaveBeforeClose?.();
        onClose({ discarded: false, saved: true });
      } catch {
        // The save has told why it failed; the member may try again.
      }
    });
  return (
    <QuestionBox
      label="Unsaved changes before closing"
      busy={saving}
      onCancel={onCancel}
      data-testid="unsaved-close-guard"
      choices={(first) => (
        <>
          {onSaveBeforeClose ? (
            <PortalButton small disabled={saving} data-testid="unsaved-close-save-btn" onClick={saveAndClose}>
              {saving ? "SAVING…" : "Save & Close"}
            </PortalButton>
          ) : null}
          <PortalButton
            small
            danger
            disabled={saving}
            data-testid="unsaved-close-discard-btn"
            onClick={() => onClose({ discarded: true, saved: false })}
          >
            Discard & Close
          </PortalButton>
          <PortalButton ref={first} small disabled={saving} data-testid="unsaved-close-cancel-btn" onClick={onCancel}>
            Cancel
          </PortalButton>
        </>
      )}
    >
      Unsaved edits on <b>{nameOf(item)}</b>. Save before closing?
    </QuestionBox>
  );
}
