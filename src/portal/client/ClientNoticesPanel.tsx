/*
 * Lists what the House has told a client, with the time of each notice and a mark on those that
 * call for an action. The hook shared with the briefing reads the notices, and LoadedView stands
 * between it and the list, with the words for loading and for an empty answer.
 */
import type { ClientProfile } from "../../session/clientProfile";
import { LoadedView } from "../../session/loading/LoadedView";
import { yourTime } from "../../ui/formats/houseTime";
import { PanelHead } from "../../ui/panels/PanelHead";
import { DiamondGlyph } from "../../ui/primitives/DiamondGlyph";
import { factLine } from "../../ui/primitives/FactLine";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { PORTAL_THEME } from "../../ui/styles/palette";
import styles from "./ClientNoticesPanel.module.css";
import { noticeTime, useClientNotices } from "./clientNotices";

/** What the House has told the client. */
export function ClientNoticesPanel({ client }: { client: Pick<ClientProfile, "id"> }) {
  // Passed on whole, so that LoadedView can tell a failed read from an empty one; the list below
  // is drawn only from notices that have arrived.
  const notices = useClientNotices(client.id);
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: it may be longer than its place and hold no control
    <section tabIndex={0} aria-label="Notices" className={styles.notices}>
      <PanelHead title="Notices" note={factLine(["what moved, in plain terms", yourTime()])} />
      <LoadedView
        loaded={notices}
        loadingText="Reading your notices…"
        empty="Quiet for now. The House will write when something moves."
      >
        {(list) => (
          <ul className={styles.list}>
            {list.map(({ id, title, body, ts, pri }, at) => {
              // Only the exact value "action" gives the amber glyph and the chip; a missing or
              // different value makes a plain notice.
              const isToAct = pri === "action";
              return (
                <li key={id || at}>
                  <DiamondGlyph size={6} color={isToAct ? PORTAL_THEME.amber : PORTAL_THEME.goldDim} />
                  <div>
                    <h3>{title}</h3>
                    {body ? <p>{body}</p> : null}
                    <small>{["From the House", noticeTime(ts)].filter(Boolean).join(" · ")}</small>
                  </div>
                  {isToAct ? <StatusChip tone="amber">ACTION</StatusChip> : null}
                </li>
              );
            })}
          </ul>
        )}
      </LoadedView>
    </section>
  );
}
