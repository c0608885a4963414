/*
 * Shows the people of a conversation, the images, files and links shared in it, and the settings
 * section once the conversation itself is known. One load, keyed by the conversation's id, feeds
 * all of these, and its raw reply is handed on to the settings as `context`. Images and files are
 * saved through the same download step, which shares one failure message. Changes to the group
 * reload both the details and the member's list, while leaving it refreshes the list alone.
 */
import { useState } from "react";
import { LoadedView } from "../../session/loading/LoadedView";
import { useLoaded } from "../../session/loading/useLoaded";
import { failureText } from "../../session/requests/replyFailure";
import { Part } from "../../ui/panels/Part";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { ExternalLink } from "../../ui/primitives/ExternalLink";
import { WordButton } from "../../ui/primitives/WordButton";
import { memberConversations, OWN } from "../conversations/conversationList";
import type { Conversation } from "../conversations/conversationRecords";
import { AuthedImage, downloadMessageAttachment } from "../conversations/messageAttachments";
import { GroupManageSection } from "../groups/GroupManageSection";
import type { ScreenSettings } from "../screen/screenSettings";
import styles from "./DetailsPanel.module.css";
import { ToolPanel } from "./ToolPanel";
import { readConversationDetails } from "./toolRequests";

interface DetailsPanelProps {
  cid: string;
  /** Undefined while the member's conversations are on their way. */
  conversation: Conversation | undefined;
  /** The member's own account. */
  ownId: string;
  /** The member has left the group. */
  onLeft: () => void;
  /**
   * The caller decides how a person is drawn; this panel only passes the name, the photo and a
   * size.
   */
  Avatar: ScreenSettings["Avatar"];
}

/** Who belongs to a conversation, what was shared in it, and a group's settings. */
export function DetailsPanel({ cid, conversation, ownId, onLeft, Avatar }: DetailsPanelProps) {
  const details = useLoaded(cid, (signal) => readConversationDetails(cid, signal));
  // One message for all downloads, so the latest failure replaces the one before.
  const [failure, setFailure] = useState("");
  // Clears the old failure first, so that a second try isn't shown beside it. It catches the
  // refusal itself, which lets the click handlers drop the promise.
  const download = async (mid: string, name: string) => {
    setFailure("");
    try {
      await downloadMessageAttachment(cid, mid, name);
    } catch (refusal) {
      setFailure(failureText(refusal, "This file could not be saved."));
    }
  };
  // Two sources are read again because the conversation comes from the caller and the context from
  // this panel's load. The promise is fulfilled only when both are done, and fails if either does.
  const reload = () => Promise.all([memberConversations.refresh(OWN), details.reload()]);
  return (
    <ToolPanel label="Conversation details">
      <LoadedView loaded={details} loadingText="Loading…">
        {({ participants, media, files, links, cards, context }) => (
          <>
            <Part title="CONVERSATION DETAILS">
              <ul className={styles.people}>
                {participants.map(({ id, name, role, avatar_url }) => (
                  <li key={id}>
                    <Avatar name={name} photo={avatar_url} size={22} />
                    {name} <small>{role}</small>
                  </li>
                ))}
              </ul>
              <ErrorStrip>{failure}</ErrorStrip>
              {media.length > 0 ? (
                <ul className={styles.media}>
                  {media.map(({ message_id: mid, name }) => (
                    <li key={mid}>
                      <AuthedImage cid={cid} mid={mid} name={name} onClick={() => void download(mid, name)} />
                    </li>
                  ))}
                </ul>
              ) : null}
              {files.length + links.length > 0 ? (
                <ul className={styles.shared}>
                  {files.map(({ message_id: mid, name, ext }) => (
                    <li key={mid}>
                      <WordButton sign="paper" onClick={() => void download(mid, name)}>
                        {name || "file"}
                      </WordButton>
                      <small>{ext}</small>
                    </li>
                  ))}
                  {links.map(({ url }) => (
                    <li key={url}>
                      <ExternalLink href={url}>{url}</ExternalLink>
                    </li>
                  ))}
                </ul>
              ) : null}
              {media.length + files.length + links.length + cards.length === 0 ? (
                <p className={styles.none}>No shared media, files or links yet.</p>
              ) : null}
            </Part>
            {conversation ? (
              <GroupManageSection
                conversation={conversation}
                context={context}
                ownId={ownId}
                onReload={reload}
                onLeft={() => {
                  // The caller hears of it first and doesn't wait for the list. The details are
                  // not asked for again, since someone who has left may be refused them.
                  onLeft();
                  void memberConversations.refresh(OWN);
                }}
              />
            ) : null}
          </>
        )}
      </LoadedView>
    </ToolPanel>
  );
}
