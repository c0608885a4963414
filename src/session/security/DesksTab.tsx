/*
 * Lists the member's desks and opens another one by single sign-on. The chosen seat is sent for
 * authorisation, and the page then leaves for the address in the answer. The action is kept
 * unfinished while the browser navigates, so the desk's busy flag keeps the buttons disabled.
 */
import { portalLabel } from "../../shell/portalNames";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { SignGlyph } from "../../ui/primitives/SignGlyph";
import { StatusChip } from "../../ui/primitives/StatusChip";
import type { SeatChoice } from "../identity/identityRecords";
import { authorizePortalSso } from "../identity/portalSso";
import { SecurityRow } from "./SecurityRow";
import styles from "./security.module.css";
import type { SecurityDesk } from "./useSecurityLists";

export function DesksTab({ desk, currentPortal }: { desk: SecurityDesk; currentPortal: string }) {
  const { apiBase, token, lists, busy, perform } = desk;

  const open = ({ portal, account_id }: SeatChoice) =>
    perform("Single Sign-On desk handoff refused.", async () => {
      const target = { targetPortal: portal, targetAccountId: account_id };
      // The address exists only once this is answered. A refusal throws before the page starts to
      // leave, and the member stays here.
      const { redirectUrl } = await authorizePortalSso(apiBase, token, target);
      window.location.assign(redirectUrl);
      // Nothing here may be pressed while the page leaves. "Back" can bring it back as it was.
      return new Promise<undefined>((resolve) => {
        // Resolving with undefined ends the action without a notice. The listener removes itself
        // after its first event.
        window.addEventListener("pageshow", () => resolve(undefined), { once: true });
      });
    });

  return (
    <>
      <p>
        Switch between your authorised Zorv Qent desks via PKCE S256 Single Sign-On without re-entering credentials.
      </p>
      <ul className={styles.rows}>
        {lists.seats?.map((seat) => {
          // A seat can be current in another portal. With currentPortal "client", a current seat
          // in "desk" still gets the button; with an empty currentPortal, is_current decides
          // alone.
          const active = seat.is_current === true && (!currentPortal || seat.portal === currentPortal);
          return (
            <SecurityRow
              key={seat.account_id}
              title={portalLabel(seat.portal)}
              details={`${seat.org_name ? `${seat.org_name} · ` : ""}Role: ${seat.role}`}
              tone={active && "current"}
            >
              {active ? (
                <StatusChip>ACTIVE DESK</StatusChip>
              ) : (
                <PortalButton small disabled={busy} onClick={() => open(seat)}>
                  Open via SSO <SignGlyph sign="arrowRight" size={10} />
                </PortalButton>
              )}
            </SecurityRow>
          );
        })}
      </ul>
    </>
  );
}
