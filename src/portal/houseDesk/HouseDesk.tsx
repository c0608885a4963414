import { type ComponentType, useEffect, useState } from "react";
import { afterOpenCall } from "../../meetings/launch/openCall";
import { NotificationCentre } from "../../messaging/notifications/NotificationCentre";
import { houseLogout } from "../../session/houseLogout";
import { firstId } from "../../session/replyFields";
import { readStoredMember } from "../../session/sessionStore";
import { raise, takeRequests } from "../../shell/houseEvents";
import { useHouseEvent } from "../../shell/useHouseEvent";
import { LazyPart } from "../../ui/LazyPart";
import { lazyView } from "../../ui/lazyView";
import { CommandHeader } from "../header/CommandHeader";
import styles from "./HouseDesk.module.css";

const ListingsPanel = lazyView(async () => (await import("../../listings/panel/ListingsPanel")).ListingsPanel);
const BusinessInbox = lazyView(async () => (await import("../../messaging/mail/business/BusinessInbox")).BusinessInbox);
const HouseCalendarPage = lazyView(
  async () => (await import("../../market/calendar/HouseCalendarPage")).HouseCalendarPage,
);
const LandDesk = lazyView(async () => (await import("./LandDesk")).LandDesk);
const ProjectsDesk = lazyView(async () => (await import("./ProjectsDesk")).ProjectsDesk);
const PortalMessages = lazyView(async () => (await import("../../messaging/screen/PortalMessages")).PortalMessages);

interface DeskView {
  title: string;
  /** Gets the listing that the page's address names. */
  view: ComponentType<{ role: string; initialEntityId: string | null }>;
}

/** What else the bell tells of lies in members' own panels. */
const MESSAGES = "messages";
const CALENDAR = "calendar";

/** The screens of the House's own people, by their path. A domain adds its own here. */
const VIEWS: Readonly<Record<string, DeskView>> = {
  "/": { title: "Zorv Qent Listings", view: ListingsPanel },
  [`/${MESSAGES}`]: { title: "Member Messages", view: PortalMessages },
  [`/${CALENDAR}`]: { title: "House Calendar", view: () => <HouseCalendarPage /> },
  "/land": { title: "Development land", view: LandDesk },
  "/projects": { title: "Private Office projects", view: ProjectsDesk },
  "/mail": { title: "Business inbox", view: BusinessInbox },
};

/** A home that was shared in a conversation opens among the listings. */
const openSharedListings = () =>
  takeRequests("zq:open-listing", ({ listingId }) => {
    window.location.assign(`/?listing_id=${encodeURIComponent(listingId)}`);
  });

/** What the House's own people see of the terminal's views. */
export function HouseDesk() {
  const [member, setMember] = useState(readStoredMember);
  useHouseEvent("zq:session-restored", () => setMember(readStoredMember()));
  useEffect(openSharedListings, []);
  const { title, view: View } = VIEWS[window.location.pathname] ?? (VIEWS["/"] as DeskView);
  const role = member?.role || "staff";
  return (
    <div className={styles.desk}>
      <CommandHeader
        userLabel="THE DESK"
        member={{ name: member?.name ?? "", seat: `House Desk${member?.ref ? ` · ${member.ref}` : ""}` }}
        portal="desk"
        bell={
          <NotificationCentre
            onNews={() => raise("zorv:house-news")}
            leadsSomewhere={({ panelId }) => panelId === MESSAGES || panelId === CALENDAR}
            onOpenPanel={(panel, filters) => {
              const conversation = firstId(filters, "conversation_id");
              const query = panel === MESSAGES ? `?cid=${encodeURIComponent(conversation)}` : "";
              window.location.assign(`/${panel}${query}`);
            }}
          />
        }
        overflowItems={Object.entries(VIEWS).map(([path, each]) => ({
          id: path,
          label: each.title,
          onClick: () => window.location.assign(path),
        }))}
        onGoHome={() => {
          if (window.location.pathname !== "/") window.location.assign("/");
        }}
        onExit={() => afterOpenCall(houseLogout)}
      />
      <main className={styles.view} aria-label={title}>
        <LazyPart>
          <View role={role} initialEntityId={new URLSearchParams(window.location.search).get("listing_id")} />
        </LazyPart>
      </main>
    </div>
  );
}
