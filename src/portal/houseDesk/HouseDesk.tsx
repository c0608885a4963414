import { type ComponentType, useState } from "react";
import { NotificationCentre } from "../../messaging/notifications/NotificationCentre";
import { houseLogout } from "../../session/houseLogout";
import { readStoredMember } from "../../session/sessionStore";
import { raise } from "../../shell/houseEvents";
import { useHouseEvent } from "../../shell/useHouseEvent";
import { LazyPart } from "../../ui/LazyPart";
import { lazyView } from "../../ui/lazyView";
import { CommandHeader } from "../header/CommandHeader";
import styles from "./HouseDesk.module.css";

const ListingsPanel = lazyView(async () => (await import("../../listings/panel/ListingsPanel")).ListingsPanel);
const BusinessInbox = lazyView(async () => (await import("../../messaging/mail/business/BusinessInbox")).BusinessInbox);

interface DeskView {
  title: string;
  view: ComponentType<{ role: string }>;
}

/** The screens of the House's own people, by their path. A domain adds its own here. */
const VIEWS: Readonly<Record<string, DeskView>> = {
  "/": { title: "Zorv Qent Listings", view: ListingsPanel },
  "/mail": { title: "Business inbox", view: BusinessInbox },
};

/** What the House's own people see of the terminal's views. */
export function HouseDesk() {
  const [member, setMember] = useState(readStoredMember);
  useHouseEvent("zq:session-restored", () => setMember(readStoredMember()));
  const { title, view: View } = VIEWS[window.location.pathname] ?? (VIEWS["/"] as DeskView);
  const role = member?.role || "staff";
  return (
    <div className={styles.desk}>
      <CommandHeader
        userLabel="THE DESK"
        member={{ name: member?.name ?? "", seat: `House Desk${member?.ref ? ` · ${member.ref}` : ""}` }}
        portal="desk"
        bell={<NotificationCentre onNews={() => raise("zorv:house-news")} />}
        overflowItems={Object.entries(VIEWS).map(([path, each]) => ({
          id: path,
          label: each.title,
          onClick: () => window.location.assign(path),
        }))}
        onGoHome={() => {
          if (window.location.pathname !== "/") window.location.assign("/");
        }}
        onExit={houseLogout}
      />
      <main className={styles.view} aria-label={title}>
        <LazyPart>
          <View role={role} />
        </LazyPart>
      </main>
    </div>
  );
}
