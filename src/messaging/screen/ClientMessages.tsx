import { useEffect, useState } from "react";
import { ErrorStrip } from "../../ui/ErrorStrip";
import { LazyPart } from "../../ui/LazyPart";
import { lazyView } from "../../ui/lazyView";
import { WordButton } from "../../ui/primitives/WordButton";
import { useSingleAction } from "../../ui/useSingleAction";
import { memberConversations, OWN } from "../conversations/conversationList";
import { openOwnConversation } from "../conversations/messagingRequests";
import styles from "./ClientMessages.module.css";
import { MessagesScreen, useMessagingCore } from "./MessagesScreen";
import type { MessagingCore } from "./messagingCore";
import { type OwnContact, useOwnContact } from "./ownContact";
import { CLIENT_SCREEN } from "./screenSettings";

const GroupCreateModal = lazyView(async () => (await import("../groups/GroupCreateModal")).GroupCreateModal);

const AGENT: OwnContact = {
  label: "My agent",
  title: "Message my Zorv Qent agent",
  path: "/messaging/my-agent",
  key: "zq_no_agent",
  unreachable: "Your agent could not be reached — try again in a moment.",
};
const BROKER: OwnContact = {
  label: "My broker",
  title: "Message my introducing broker",
  path: "/messaging/my-broker",
  key: "zorv_no_broker",
  unreachable: "Your introducing broker could not be reached — try again in a moment.",
};

type Open = (cid: string) => Promise<void>;

function ContactWay({ contact, testId, open }: { contact: OwnContact; testId: string; open: Open }) {
  const { isMissing, failure, ask } = useOwnContact(contact, open);
  const [runOnce] = useSingleAction();
  return (
    <>
      {isMissing ? null : (
        <WordButton sign="plus" title={contact.title} data-testid={testId} onClick={() => void runOnce(ask)}>
          {contact.label}
        </WordButton>
      )}
      <ErrorStrip>{failure}</ErrorStrip>
    </>
  );
}

/** What the client can begin: a conversation with the House, or with somebody whom it has given them. */
function Beginnings({ core }: { core: MessagingCore }) {
  const [runOnce] = useSingleAction();
  /** Once it was opened, it keeps what was entered. */
  const [group, setGroup] = useState<"" | "open" | "closed">("");
  const closeGroup = () => setGroup("closed");
  const open = async (cid: string) => {
    await memberConversations.refresh(OWN);
    if (cid) core.open(cid);
  };
  const openHouse = async () => {
    // The button stays for another try.
    await openOwnConversation("/messaging/house")
      .then(open)
      .catch(() => {});
  };
  return (
    <>
      <div className={styles.ways}>
        <WordButton sign="plus" onClick={() => void runOnce(openHouse)}>
          The House
        </WordButton>
        <WordButton
          sign="plus"
          title="Create a group conversation"
          data-testid="new-group-chat"
          onClick={() => setGroup("open")}
        >
          Group
        </WordButton>
        <ContactWay contact={AGENT} testId="message-my-agent" open={open} />
        <ContactWay contact={BROKER} testId="message-my-broker" open={open} />
      </div>
      {group ? (
        <LazyPart dialog={{ label: "New group", onClose: closeGroup }}>
          <GroupCreateModal
            open={group === "open"}
            onClose={closeGroup}
            onCreated={(cid) => {
              closeGroup();
              void open(cid);
            }}
          />
        </LazyPart>
      ) : null}
    </>
  );
}

/** The conversation that the page's address names. */
const readConversationIdFromUrl = () => new URLSearchParams(window.location.search).get("cid")?.trim() ?? "";

interface ClientMessagesProps {
  /** A conversation that is asked for; another `seq` asks again. `reply` puts the caret into its composer. */
  openConversation?: { id: string; seq: number; reply?: boolean };
  /** Leads to the client's deals, where their desk has them. */
  onOpenDeals?: () => void;
}

/** The client's conversations with the House, their agent, their broker and in groups. */
export function ClientMessages({ openConversation, onOpenDeals }: ClientMessagesProps) {
  const { id = "", seq = 0, reply = false } = openConversation ?? {};
  const [first] = useState(() => id || readConversationIdFromUrl());
  const core = useMessagingCore(first);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the same conversation asked for again opens again
  useEffect(() => {
    if (!core || !id) return;
    core.open(id);
    void memberConversations.refresh(OWN);
  }, [core, id, seq]);

  useEffect(() => {
    let last = readConversationIdFromUrl();
    const onMove = () => {
      const named = readConversationIdFromUrl();
      // A step back within this view leaves the address as it is.
      if (named && named !== last) core?.open(named);
      last = named;
    };
    window.addEventListener("popstate", onMove);
    return () => window.removeEventListener("popstate", onMove);
  }, [core]);

  if (!core) return null;
  return (
    <MessagesScreen
      core={core}
      settings={CLIENT_SCREEN}
      beginnings={<Beginnings core={core} />}
      onOpenDeals={onOpenDeals}
      focusSignal={reply ? `reply ${seq}` : undefined}
    />
  );
}
