/*
 * Shows a member's conversations in a desk frame and adds what this kind of desk needs: ways to
 * begin a conversation, and a button that brings the House into a chat with a client.
 * PortalMessages obtains the core and works out the seat; SeatMessages then lends MessagesScreen
 * its settings and the pieces to draw. Conversations begun here go through the core's openBegun,
 * which refreshes the list before it opens, so the screen has a record to show. Notes and failures
 * live in the state of SeatMessages and go with it.
 */
import { type ReactNode, useCallback, useEffect, useState, useSyncExternalStore } from "react";
import { unlessTaken } from "../../session/requests/askHouse";
import { asRecord } from "../../session/requests/replyFields";
import { readStoredMember } from "../../session/sessionStore";
import { WordButton } from "../../ui/primitives/WordButton";
import { useSingleAction } from "../../ui/timing/useSingleAction";
import { composerPlaceholder } from "../conversations/conversationLabels";
import type { Conversation } from "../conversations/conversationRecords";
import { conversationPath, openOwnConversation, startHouseRoom } from "../conversations/messagingRequests";
import { ClientPicker, type ClientSeat } from "../partner/ClientPicker";
import { HandoffChip } from "../partner/HandoffChip";
import { ProfileAvatar } from "../partner/ProfileAvatar";
import { ProfilePhoto } from "../partner/ProfilePhoto";
import partner from "../partner/partner.module.css";
import { failureWords } from "../sending/sendMessage";
import { GroupWay } from "./GroupWay";
import { MessagesScreen } from "./MessagesScreen";
import type { MessagingCore } from "./messagingCore";
import styles from "./PortalMessages.module.css";
import { CLIENT_SCREEN, type ScreenSettings } from "./screenSettings";
import { type AskedConversation, useAskedCore } from "./useAskedCore";

const PARTNER_SCREEN: ScreenSettings = {
  besideFrom: 640,
  followsWindow: false,
  listWidth: 268,
  back: "Back",
  noConversations: CLIENT_SCREEN.noConversations,
  placeholder: (conversation) => composerPlaceholder(conversation),
  Avatar: ProfileAvatar,
  showsWhoInHead: false,
  namesAssistant: true,
};
const AGENT_SCREEN: ScreenSettings = {
  ...PARTNER_SCREEN,
  noConversations:
    "No conversations yet — tap “+ Client” to message one of your approved clients, or “+ The House” to message the desk.",
};

const NOTE_MS = 5000;
/**
 * By seat, the roles that the other person in a direct chat may have for the House to be invited:
 * an investor counts for a broker but not for an agent.
 */
const INVITED_ROLES: Record<ClientSeat, readonly string[]> = { agent: ["client"], broker: ["client", "investor"] };

/** Marks the frame while there is room for one pane alone. */
function markNarrow(frame: HTMLElement | null) {
  // A ref callback can be called with null once the element is gone. As this function stands
  // outside the component, its identity holds and a new render doesn't attach it again.
  if (!frame) return;
  const mark = () => {
    // The frame's own width counts here, not the window's: 639 pixels give "1", 640 give "0".
    frame.dataset.narrow = frame.clientWidth < PARTNER_SCREEN.besideFrom ? "1" : "0";
  };
  // The first mark is set at once, without waiting for the observer's first report.
  mark();
  const sizes = new ResizeObserver(mark);
  sizes.observe(frame);
  return () => sizes.disconnect();
}

/** A sentence that goes by itself. */
function useNote(): [note: string, tell: (note: string) => void] {
  // The text is wrapped in an object so that the same sentence told again is a new state and
  // starts the timer afresh. Told at 0 and again at 4 seconds, it goes at 9; as a bare string it
  // would go at 5.
  const [note, setNote] = useState({ text: "" });
  useEffect(() => {
    if (!note.text) return;
    const timer = setTimeout(() => setNote({ text: "" }), NOTE_MS);
    // A newer note cancels the timer of the one before, which would otherwise cut it short.
    return () => clearTimeout(timer);
  }, [note]);
  return [note.text, useCallback((text) => setNote({ text }), [])];
}

interface PortalMessagesProps {
  /** Leads to another view of the seat's desk. */
  goto?: (view: string) => void;
  openConversation?: AskedConversation;
  agent?: boolean;
  role?: string;
  isBroker?: boolean;
  mode?: string;
}

/** Which clients the seat looks after, if it does. */
function clientSeat({ agent, role, isBroker, mode }: PortalMessagesProps): ClientSeat | undefined {
  // The agent's seat goes before the broker's, whatever the roles below say.
  if (agent) return "agent";
  // One source that says "broker" is enough, be it a prop, the stored member or the page's global;
  // without a stored member that place is merely undefined.
  const roles = [role, mode, readStoredMember()?.role, asRecord(globalThis).__zq_role];
  return isBroker || roles.includes("broker") ? "broker" : undefined;
}

interface SeatMessagesProps {
  core: MessagingCore;
  seat: ClientSeat | undefined;
  /** A conversation that is asked for gets the caret. */
  reply: string | undefined;
  onOpenDeals?: () => void;
}

/**
 * Keeps the state around one core. The two requests to the House share askOnce, so while one is
 * under way the buttons for both are disabled.
 */
function SeatMessages({ core, seat, reply, onOpenDeals }: SeatMessagesProps) {
  const opened = useSyncExternalStore(core.opened.subscribe, core.opened.get);
  const [note, tell] = useNote();
  /** The House is asked for one thing at a time. */
  const [askOnce, isAsking] = useSingleAction();
  const [inviteFailure, setInviteFailure] = useState("");
  const [isPicking, setPicking] = useState(false);
  /** Whoever has opened their conversation with the House goes on to write. */
  const [written, setWritten] = useState({ cid: "", times: 0 });

  // The note tells of success only after the conversation is open, and a failure of either step
  // ends in the same catch.
  const openHouse = async () => {
    tell("");
    setPicking(false);
    try {
      const { id, existing } = await startHouseRoom();
      await core.openBegun(id);
      tell(existing ? "Your conversation with the House is open." : "A conversation with the House has been opened.");
      // The count rises with each success, so that asking for the same room again still gives a
      // new focus signal.
      setWritten(({ times }) => ({ cid: id, times: times + 1 }));
    } catch (failure) {
      // Without words of its own the failure leaves out the dash: the sentence then runs "right
      // now. Please try again."
      const words = failureWords(failure);
      tell(
        unlessTaken(failure, `The House could not be reached right now${words && ` — ${words}`}. Please try again.`),
      );
    }
  };
  // What fails here is told in the button's title, not in the note above the list. The answer is
  // the id of the conversation to open, which need not be the one that the member was in.
  const inviteHouse = async (cid: string) => {
    setInviteFailure("");
    try {
      await core.openBegun(await openOwnConversation(conversationPath(cid, "with-house")));
    } catch (failure) {
      setInviteFailure(unlessTaken(failure, "The House could not be added to this chat."));
    }
  };

  const about = (cid: string, conversation: Conversation | undefined): ReactNode => {
    const [one, another] = conversation?.participants ?? [];
    // Exactly one other person must be there. The core takes the member out of the participants
    // once it knows who they are; while it still lists them, there are two and the button stays
    // away.
    const isClient = seat && one && !another && INVITED_ROLES[seat].includes(one.role);
    return (
      <>
        {conversation?.kind === "group" && conversation.house_supervised ? (
          <span className={partner.tag} title="Zorv Qent supervises this partner conversation">
            HOUSE SUPERVISED
          </span>
        ) : null}
        <HandoffChip cid={cid} />
        {conversation?.kind === "dm" && isClient ? (
          <WordButton
            sign={isAsking ? undefined : "plus"}
            title={inviteFailure || "Open a group with this client and the House"}
            data-testid={`${seat}-invite-house`}
            data-failed={inviteFailure ? "" : undefined}
            disabled={isAsking}
            className={styles.invite}
            onClick={() => void askOnce(() => inviteHouse(cid))}
          >
            {isAsking ? "Adding…" : "House"}
          </WordButton>
        ) : null}
      </>
    );
  };

  // The House's button also ends a search in the list; the ways to a group and to a client leave
  // it running.
  const beginnings = (endSearch: () => void) => (
    <>
      <div className={styles.ways}>
        <WordButton
          sign="plus"
          disabled={isAsking}
          onClick={() => {
            endSearch();
            void askOnce(openHouse);
          }}
        >
          The House
        </WordButton>
        <GroupWay core={core} />
        {seat ? (
          <WordButton
            sign="plus"
            data-testid={`${seat}-new-client-chat`}
            aria-expanded={isPicking}
            onClick={() => setPicking(!isPicking)}
          >
            Client
          </WordButton>
        ) : null}
      </div>
      <p role="status" className={styles.note} data-testid="house-note">
        {note}
      </p>
      {seat && isPicking ? (
        <ClientPicker
          seat={seat}
          onOpened={async (cid) => {
            // The picker closes only after the conversation has opened, so it stays if that fails.
            await core.openBegun(cid);
            setPicking(false);
          }}
        />
      ) : null}
    </>
  );

  // Holds only while the conversation begun here is the open one. Its signal goes from "house 1"
  // to "house 2" when it is asked for again; in another conversation the signal falls back to what
  // the caller asked for.
  const isWritten = opened?.cid === written.cid && written.times > 0;
  return (
    <MessagesScreen
      core={core}
      settings={seat === "agent" ? AGENT_SCREEN : PARTNER_SCREEN}
      own={<ProfilePhoto tell={tell} />}
      beginnings={beginnings}
      about={about}
      focusSignal={isWritten ? `house ${written.times}` : reply}
      onOpenDeals={onOpenDeals}
    />
  );
}

/** The conversations of the House's own people, and of agents and brokers with their clients. */
export function PortalMessages(props: PortalMessagesProps) {
  const { goto, openConversation } = props;
  // The core may be undefined at first. The frame is drawn all the same, so its width is already
  // marked when the messages come.
  const core = useAskedCore(openConversation);
  return (
    <div ref={markNarrow} className={styles.frame}>
      {core ? (
        <SeatMessages
          core={core}
          seat={clientSeat(props)}
          reply={openConversation?.reply ? `reply ${openConversation.seq}` : undefined}
          onOpenDeals={goto && (() => goto("deals"))}
        />
      ) : null}
    </div>
  );
}
