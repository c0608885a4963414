/*
 * Draws the messaging screen for a client, with the buttons that begin a conversation. Nothing is
 * drawn until useAskedCore gives a core; that one core then goes to the screen and to the
 * beginnings. The ways to the House, to a group, to the agent and to the broker end in
 * core.openBegun, so a begun conversation opens alike whichever button led to it.
 */
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { WordButton } from "../../ui/primitives/WordButton";
import { useSingleAction } from "../../ui/timing/useSingleAction";
import { openOwnConversation } from "../conversations/messagingRequests";
import styles from "./ClientMessages.module.css";
import { GroupWay } from "./GroupWay";
import { MessagesScreen } from "./MessagesScreen";
import type { MessagingCore } from "./messagingCore";
import { type OwnContact, useOwnContact } from "./ownContact";
import { CLIENT_SCREEN } from "./screenSettings";
import { type AskedConversation, useAskedCore } from "./useAskedCore";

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

/**
 * Serves the agent and the broker alike; only the contact's texts, path and key differ. The strip
 * stands outside the condition, so a failure can still be told when the button is gone.
 */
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
  // The catch comes after openBegun in the chain, so it takes a rejection of either step.
  const openHouse = async () => {
    // The button stays for another try.
    await openOwnConversation("/messaging/house")
      .then(core.openBegun)
      .catch(() => {});
  };
  return (
    <div className={styles.ways}>
      <WordButton sign="plus" onClick={() => void runOnce(openHouse)}>
        The House
      </WordButton>
      <GroupWay core={core} />
      <ContactWay contact={AGENT} testId="message-my-agent" open={core.openBegun} />
      <ContactWay contact={BROKER} testId="message-my-broker" open={core.openBegun} />
    </div>
  );
}

interface ClientMessagesProps {
  openConversation?: AskedConversation;
  /** Leads to the client's deals, where their desk has them. */
  onOpenDeals?: () => void;
}

/** The client's conversations with the House, their agent, their broker and in groups. */
export function ClientMessages({ openConversation, onOpenDeals }: ClientMessagesProps) {
  const core = useAskedCore(openConversation);
  if (!core) return null;
  // The signal carries seq, so asking again for the same conversation still changes it: `reply 3`
  // becomes `reply 4`. Without a reply it is undefined.
  return (
    <MessagesScreen
      core={core}
      settings={CLIENT_SCREEN}
      beginnings={() => <Beginnings core={core} />}
      onOpenDeals={onOpenDeals}
      focusSignal={openConversation?.reply ? `reply ${openConversation.seq}` : undefined}
    />
  );
}
