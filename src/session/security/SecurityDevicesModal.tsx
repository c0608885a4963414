import { useState } from "react";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { Dialog } from "../../ui/dialogs/Dialog";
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
  const { sessions, passkeys, seats, events } = desk.lists;
  const tabs = [
    { id: "sessions", label: `Devices (${sessions.length})`, content: <DevicesTab desk={desk} /> },
    { id: "passkeys", label: `Passkeys (${passkeys.length})`, content: <PasskeysTab desk={desk} /> },
    { id: "credentials", label: "Password & 2FA", content: <CredentialsTab desk={desk} /> },
    {
      id: "desks",
      label: `Desks (${seats.length || 1})`,
      content: <DesksTab desk={desk} currentPortal={currentPortal} />,
    },
    { id: "audit", label: "Security Log", content: <SecurityLogTab events={events} loaded={desk.loaded} /> },
  ];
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
      <div className={styles.body} aria-busy={!desk.loaded}>
        <Tabs label="Account security" tabs={tabs} selected={selected} onSelect={select}>
          <div className={styles.lines}>
            <NoticeStrip>{desk.notice}</NoticeStrip>
            <ErrorStrip>{desk.error}</ErrorStrip>
          </div>
          {/* The hidden ones keep what the member typed, and the backup codes that are given only once. */}
          {tabs.map(({ id, content }) => (
            <div key={id} className={styles.tab} hidden={id !== selected}>
              {content}
            </div>
          ))}
        </Tabs>
      </div>
    </Dialog>
  );
}
