import { type ComponentType, useEffect, useState } from "react";
import { NotificationCentre } from "../../messaging/notifications/NotificationCentre";
import { tellHouseNews } from "../../session/loading/houseReading";
import { firstId } from "../../session/requests/replyFields";
import { readStoredMember } from "../../session/sessionStore";
import { raise, takeRequests } from "../../shell/houseEvents";
import { useHouseEvent } from "../../shell/useHouseEvent";
import { LazyPart } from "../../ui/lazy/LazyPart";
import { lazyView } from "../../ui/lazy/lazyView";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { HOME_SECTIONS } from "../../workspace/panels/drawerCards";
import { setPageViews } from "../../workspace/panels/pageViews";
import { CommandHeader } from "../header/CommandHeader";
import { useExit } from "../header/useExit";
import { goToScreen, useDeskAddress } from "./deskAddress";
import { createDeskBook, type DeskBook } from "./deskBook";
import styles from "./HouseDesk.module.css";
import { mergeHouseBook } from "./houseBookMerge";
import { addressOfSection, sectionAt, TheDesk } from "./TheDesk";

const ListingsPanel = lazyView(async () => (await import("../../listings/panel/ListingsPanel")).ListingsPanel);
const BusinessInbox = lazyView(async () => (await import("../../messaging/mail/business/BusinessInbox")).BusinessInbox);
const HouseCalendarPage = lazyView(
  async () => (await import("../../market/calendar/HouseCalendarPage")).HouseCalendarPage,
);
const ConsoleDock = lazyView(async () => (await import("../console/ConsoleDock")).ConsoleDock);
const LandDesk = lazyView(async () => (await import("./LandDesk")).LandDesk);
const ProjectsDesk = lazyView(async () => (await import("./ProjectsDesk")).ProjectsDesk);
const PortalMessages = lazyView(async () => (await import("../../messaging/screen/PortalMessages")).PortalMessages);

interface ScreenInputs {
  /** Lives as long as the page. */
  book: DeskBook;
  role: string;
  /** Of the desk's own book. */
  section: string;
  /** What its address asks for. */
  search: URLSearchParams;
}

interface DeskView {
  title: string;
  view: ComponentType<ScreenInputs>;
}

/** Lives as long as the page, also while somebody signs in again or accepts new terms. */
const BOOK = createDeskBook();

const LISTINGS = "/listings";
const MESSAGES = "/messages";
const CALENDAR = "/calendar";
const MAIL = "/mail";

/** The homes there are the House's real ones, which its people can have changed by a sentence. */
const CONSOLE_CONTEXT = { module: "listings", role: "staff" };

const THE_DESK = { title: "The Desk", view: TheDesk };

/** The screens of the House's own people, by their path. A domain adds its own here. */
const VIEWS: Readonly<Record<string, DeskView>> = {
  "/": THE_DESK,
  [LISTINGS]: {
    title: "Zorv Qent Listings",
    view: ({ role, search }) => <ListingsPanel role={role} initialEntityId={search.get("listing_id")} />,
  },
  [MESSAGES]: { title: "Member Messages", view: () => <PortalMessages /> },
  [CALENDAR]: { title: "House Calendar", view: () => <HouseCalendarPage /> },
  "/land": { title: "Development land", view: LandDesk },
  "/projects": { title: "Private Office projects", view: () => <ProjectsDesk /> },
  [MAIL]: { title: "Business inbox", view: () => <BusinessInbox /> },
};

/** The screens that the drawer, the bell and the screens themselves know as panels. The others lie with members alone. */
const PANELS: Readonly<Record<string, string>> = {
  zqlistings: LISTINGS,
  house_clients: addressOfSection("clients"),
  house_dealdesk: addressOfSection("gates"),
  compliance: addressOfSection("compliance"),
  tasks: `${addressOfSection("workspace")}?tab=tasks`,
  messages: MESSAGES,
  house_email: MAIL,
  calendar: CALENDAR,
};
setPageViews(Object.keys(PANELS));
const CARDS = (HOME_SECTIONS.desk?.cards ?? []).filter(({ id }) => Object.hasOwn(PANELS, id));

/** Shows what is known as a panel elsewhere; `search` names the record there. */
function openPanel(id: string, search = ""): void {
  const address = Object.hasOwn(PANELS, id) ? PANELS[id] : undefined;
  if (address) goToScreen(address + search);
}

/** A home that was shared in a conversation opens among the listings. */
const openSharedListings = () =>
  takeRequests("zq:open-listing", ({ listingId }) => {
    goToScreen(`${LISTINGS}?listing_id=${encodeURIComponent(listingId)}`);
  });

/** What the House's own people see of the terminal's views. */
export function HouseDesk() {
  const [member, setMember] = useState(readStoredMember);
  useHouseEvent("zq:session-restored", () => setMember(readStoredMember()));
  useHouseEvent("zq:open-panel", ({ id = "" }) => openPanel(id));
  useEffect(openSharedListings, []);
  useEffect(() => {
    const leaving = new AbortController();
    void mergeHouseBook(BOOK, leaving.signal);
    return () => leaving.abort();
  }, []);
  const address = useDeskAddress();
  const { pathname, searchParams } = new URL(address, window.location.origin);
  const { title, view: View } = VIEWS[pathname] ?? THE_DESK;
  const role = member?.role || "staff";
  const { exit, question } = useExit();
  return (
    <div className={styles.desk}>
      <CommandHeader
        userLabel="THE DESK"
        member={{ name: member?.name ?? "", seat: `House Desk${member?.ref ? ` · ${member.ref}` : ""}` }}
        portal="desk"
        bell={
          <NotificationCentre
            onNews={tellHouseNews}
            leadsSomewhere={({ panelId }) => Object.hasOwn(PANELS, panelId)}
            onOpenPanel={(panel, filters) => {
              const conversation = firstId(filters, "conversation_id");
              openPanel(panel, conversation && `?cid=${encodeURIComponent(conversation)}`);
            }}
          />
        }
        capabilities={CARDS}
        onOpenCapability={(id) => openPanel(id)}
        overflowItems={Object.entries(VIEWS).map(([path, each]) => ({
          id: path,
          label: each.title,
          onClick: () => goToScreen(path),
        }))}
        rightSlot={<StatusChip tone="red">RESTRICTED · STAFF</StatusChip>}
        onGoHome={() => goToScreen("/")}
        onExit={exit}
      />
      {question}
      <main className={styles.view} aria-label={title}>
        <LazyPart>
          {/* A screen that is asked for another record begins anew; the desk's tabs stay under the officer's fingers. */}
          <View
            key={View === TheDesk ? title : title + searchParams}
            book={BOOK}
            role={role}
            section={sectionAt(pathname)}
            search={searchParams}
          />
        </LazyPart>
      </main>
      {pathname === LISTINGS ? (
        <LazyPart>
          <ConsoleDock
            tools
            module="LISTINGS"
            context={CONSOLE_CONTEXT}
            onApplied={() => raise("zorv:homes-changed")}
          />
        </LazyPart>
      ) : null}
    </div>
  );
}
