import { PanelHead } from "../../../ui/panels/PanelHead";
import { MemberMailboxCard } from "./MemberMailboxCard";
import styles from "./mailbox.module.css";

/** The member's mailbox as a panel of its own. */
export function MailboxSettingsPanel() {
  return (
    <section aria-label="Mailbox settings" className={styles.panel}>
      <PanelHead title="Mailbox settings" />
      <MemberMailboxCard />
    </section>
  );
}
