import { useState } from "react";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { Dialog } from "../../ui/dialogs/Dialog";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { counted } from "../../ui/formats/counted";
import { Tabs } from "../../ui/panels/Tabs";
import { ErrorStrip, NoticeStrip } from "../../ui/primitives/ErrorStrip";
import { getStoredToken } from "../sessionStore";
import { CredentialsTab } from "./CredentialsTab";
import { DesksTab } from "./DesksTab";
import { DevicesTab } from "./DevicesTab";
import { PasskeysTab } from "./PasskeysTab";
import { SecurityLogTab } from "./SecurityLogTab";
import styles from "./security.module.css";
import { useSecurityLists } from "./useSecurityLists";

interface SecurityDevicesModalProps {
  open: boolean;
  onClose: () => void;
  /** The portal that shows the dialog; it tells which desk is the active one. */
  currentPortal?: string;
}

/** The member's devices, passkeys, password, desks and security log. Every opening starts afresh. */
export function SecurityDevicesModal({ open, ...dialog }: SecurityDevicesModalProps) {
  return open ? <SecurityDialog {...dialog} /> : null;
}

function SecurityDialog({ onClose, currentPortal = "" }: Omit<SecurityDevicesModalProps, "open">) {
  const desk = useSecurityLists(API_BASE_URL, getStoredToken());
  const { sessions, passkeys, seats, events, mfa } = desk.lists;
  const tabs = [
    {
      id: "sessions",
      label: counted("Devices", sessions?.length),
      list: sessions,
      content: <DevicesTab desk={desk} />,
    },
    {
      id: "passkeys",
      label: counted("Passkeys", passkeys?.length),
      list: passkeys,
      content: <PasskeysTab desk={desk} />,
    },
    { id: "credentials", label: "Password & 2FA", list: mfa, content: <CredentialsTab desk={desk} /> },
    {
      id: "desks",
      label: counted("Desks", seats && (seats.length || 1)),
      list: seats,
      content: <DesksTab desk={desk} currentPortal={currentPortal} />,
    },
    { id: "audit", label: "Security Log", list: events, content: <SecurityLogTab events={events} /> },
  ];
  const body = useFocusKept<HTMLDivElement>(desk.lists);
  const [selected, setSelected] = useState("sessions");
  const select = (id: string) => {
    setSelected(id);
    desk.clearLines();
  };

  return (
    <Dialog
      flush
      label="Zorv Qent Security & Active Devices"
      title="Security, Passkeys & Active Devices"
      overline="Zorv Qent Identity & Zero-Trust Controls"
      width={720}
      className={styles.frame}
      onClose={onClose}
    >
      <div ref={body} tabIndex={-1} className={styles.body} aria-busy={!desk.loaded}>
        <Tabs label="Account security" tabs={tabs} selected={selected} onSelect={select}>
          <div className={styles.lines}>
            <NoticeStrip>{desk.notice}</NoticeStrip>
            <ErrorStrip>{desk.error}</ErrorStrip>
          </div>
          {/* The hidden ones keep what the member typed, and the backup codes that are given only once. */}
          {tabs.map(({ id, list, content }) => (
            <div key={id} className={styles.tab} hidden={id !== selected}>
              <ErrorStrip onRetry={() => void desk.load()}>
                {desk.loaded && !list && "Unable to load security status."}
              </ErrorStrip>
              {content}
            </div>
          ))}
        </Tabs>
      </div>
    </Dialog>
  );
}
