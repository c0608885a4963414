/*
 * Frames the terminal's views: a header with its menu, bell and badge stands above whatever
 * children are given. The parts read the terminal store through selectors, and presses go back to
 * the store through the navigation functions, so a press that changes the view comes round again
 * as new props and a new data-native-route. Which ways the menu and the badge offer depends on
 * useWayTo, so a view without a way gets no button there. Both listening effects last as long as
 * the shell is mounted with the same store.
 */
import { type ReactNode, useEffect, useMemo } from "react";
import { readOutWords } from "../chat/thread/readOut";
import { NotificationCentre } from "../messaging/notifications/NotificationCentre";
import { openBookPanel, RE_INTELLIGENCE } from "../portfolio/bookPanel";
import { switchHouseMode } from "../session/houseMode";
import { tellHouseNews } from "../session/loading/houseReading";
import { StatusChip } from "../ui/primitives/StatusChip";
import { WordButton } from "../ui/primitives/WordButton";
import { classNames } from "../ui/styles/classNames";
import { useOnceIdle } from "../ui/timing/useOnceIdle";
import { CommandHeader } from "./header/CommandHeader";
import { useExit } from "./header/useExit";
import { tellConcierge } from "./navigation/conciergeEvents";
import {
  cardsOf,
  followSharedListings,
  goHome,
  notificationLeads,
  openCapability,
  openNotificationPanel,
  relayToConcierge,
} from "./navigation/shellRoutes";
import { useWayTo } from "./navigation/useWayTo";
import { goto } from "./navigation/viewRouting";
import styles from "./PortalShell.module.css";
import { PLACES, placeOfView } from "./places";
import { standingBadgeLabel } from "./state/standingTexts";
import { modeInForce } from "./state/terminalStore";
import { useClientProfile } from "./state/useClientProfile";
import { useTerminal, useTerminalStore } from "./state/useTerminal";

/** The way back to the conversation, and how the client stands with the House. */
function ClientBadge() {
  const store = useTerminalStore();
  const client = useClientProfile();
  const away = useTerminal(({ view }) => view !== "concierge");
  // Either view counts as the book being open, and a second press of the button then leads back to
  // the concierge.
  const isBookThere = useTerminal(({ view }) => view === "portfolio" || view === "re_intelligence");
  const offersHouses = useTerminal(({ corporate }) => corporate !== null);
  // Only whether there is a way matters here; the press itself goes through openBookPanel.
  const hasBook = Boolean(useWayTo()("portfolio"));
  // VERIFIED is green, any other standing that is set is amber, and none at all is dim.
  const tone = client.kyc === "VERIFIED" ? "green" : client.kyc ? "amber" : "dim";
  return (
    <>
      {hasBook ? (
        <WordButton
          sign="spark"
          className={classNames(styles.book, offersHouses && styles.offersHouses)}
          title={`Open ${RE_INTELLIGENCE.title}`}
          data-testid="header-open-re-intelligence"
          aria-pressed={isBookThere}
          onClick={() => (isBookThere ? goto(store, "concierge") : openBookPanel())}
        >
          RE INTELLIGENCE
        </WordButton>
      ) : null}
      {away ? (
        <WordButton sign="arrowLeft" data-testid="return-to-chat" onClick={() => goto(store, "concierge")}>
          CONCIERGE
        </WordButton>
      ) : null}
      <StatusChip tone={tone}>{standingBadgeLabel(client)}</StatusChip>
    </>
  );
}

/**
 * Read once when the module loads, before an opened place has changed it, so that closing can
 * bring the page's own title back.
 */
const TITLE = document.title;

/** Says what has opened: to whoever only hears the page, and in its title. */
function OpenedPlace() {
  // Outside the concierge this is the title of the view's place; within it, the title of an open
  // custom panel. Anything else gives undefined, which is neither announced nor put in the title.
  // As the result is a plain string, another change in the store that leaves the title alone does
  // not run the effect again.
  const opened = useTerminal(({ view, concierge: { panel } }) => {
    if (view !== "concierge") return placeOfView(view)?.title;
    return panel.open && panel.command?.type === "custom" ? panel.command.title : undefined;
  });
  // On the way from one place straight to another, React runs the cleanup first: the title returns
  // to TITLE and then takes the new name.
  useEffect(() => {
    if (!opened) return;
    document.title = `${opened} — ZORV QENT`;
    void readOutWords(() => `${opened} is open`);
    return () => {
      document.title = TITLE;
    };
  }, [opened]);
  return null;
}

/** How much waits for the client at a place. */
function WaitingCount({ useCount }: { useCount: (clientId: string) => number }) {
  // useCount is a hook, so it runs on every draw, even without a seat. A count of 0 becomes null
  // and shows nothing, while 2 is drawn as 2.
  return useCount(useTerminal(({ seat }) => seat?.clientId ?? "")) || null;
}

/** The frame of every view: the header above it, and the ways from there to the concierge. */
export function PortalShell({ children }: { children: ReactNode }) {
  const store = useTerminalStore();
  const view = useTerminal((record) => record.view);
  const mode = useTerminal(modeInForce);
  const offersHouses = useTerminal(({ corporate }) => corporate !== null);
  const historyOpen = useTerminal(({ concierge }) => concierge.historyOpen);
  const member = useTerminal((record) => record.member);
  const wayTo = useWayTo();
  const { exit, question } = useExit();
  // The menu is closed at first: the conversation comes before what it counts.
  const isIdle = useOnceIdle();
  // The cards keep their identity until the mode changes, so other redraws hand the header the
  // same array.
  const cards = useMemo(() => cardsOf(mode), [mode]);
  // Each of these two effects returns what its function gives back, which React calls when the
  // shell goes or the store is another one.
  useEffect(() => relayToConcierge(store), [store]);
  useEffect(() => followSharedListings(store), [store]);

  return (
    <div className={`client-viewport-shell ${styles.shell}`}>
      <div className={styles.terminal}>
        <CommandHeader
          deskLabel={mode === "corporate" ? "PRIVATE CLIENT · PRIVATE OFFICE" : "PRIVATE CLIENT"}
          userLabel="PRIVATE CLIENT"
          member={{ name: member?.name ?? "", seat: `Private Client${member?.ref ? ` · ${member.ref}` : ""}` }}
          capabilities={cards}
          houseMode={mode}
          onSwitchHouseMode={offersHouses ? switchHouseMode : undefined}
          bell={
            <NotificationCentre
              onNews={tellHouseNews}
              leadsSomewhere={notificationLeads}
              onOpenPanel={(...notification) => openNotificationPanel(store, ...notification)}
            />
          }
          rightSlot={<ClientBadge />}
          overflowItems={[
            ...(wayTo("portfolio")
              ? [
                  {
                    id: "re-intelligence",
                    label: RE_INTELLIGENCE.title,
                    onClick: () => openBookPanel(),
                  },
                ]
              : []),
            ...PLACES.flatMap(({ menu, view = "", title }) => {
              // Without a menu entry or a way to the view this is falsy, and the empty list
              // returned below makes flatMap leave the place out. Otherwise the way itself becomes
              // the press handler.
              const onClick = menu && wayTo(view);
              // Each count is a component of its own because useCount is a hook: called in this
              // loop, the number of hooks would change with the places listed. Until the page is
              // idle no count is mounted, so none is read.
              const count = isIdle && menu?.useCount && <WaitingCount useCount={menu.useCount} />;
              return onClick ? { id: view, label: title, count, onClick } : [];
            }),
          ]}
          historyOpen={historyOpen}
          onGoHome={() => goHome(store)}
          onNewChat={() => tellConcierge(store, "zq:new-chat", undefined)}
          onToggleHistory={() => tellConcierge(store, "zq:toggle-history", undefined)}
          onOpenCapability={(id, title) => openCapability(store, id, title)}
          onExit={exit}
        />
        <OpenedPlace />
        {question}
        <div data-native-route={view} className={styles.area}>
          {children}
        </div>
      </div>
    </div>
  );
}
