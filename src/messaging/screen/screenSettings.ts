import type { ComponentType } from "react";
import { composerPlaceholder } from "../conversations/conversationLabels";
import type { Conversation } from "../conversations/conversationRecords";
import { InitialsAvatar } from "./InitialsAvatar";

export interface AvatarProps {
  name: string;
  /** The address of their photo, below the API base. */
  photo?: string;
  size?: number;
  isOnline?: boolean;
}

/** What tells one screen for conversations from another. */
export interface ScreenSettings {
  /** List and conversation stand side by side from this width of the screen on, in pixels. */
  besideFrom: number;
  /** In a phone's window there is one of them at a time, however wide the screen. */
  followsWindow: boolean;
  /** The list's width beside a conversation. */
  listWidth: number;
  /** On the way back to the list, where that isn't beside it. */
  back: string;
  /** In place of an empty list. */
  noConversations: string;
  placeholder: (conversation: Conversation | undefined) => string;
  /** Stands for somebody. */
  Avatar: ComponentType<AvatarProps>;
  /** It also stands above the open conversation, where the list is out of sight. */
  showsWhoInHead: boolean;
  /** Above what the House's assistant writes stands that it was the assistant, as a name does in a group. */
  namesAssistant: boolean;
}

export const CLIENT_SCREEN: ScreenSettings = {
  besideFrom: 640,
  followsWindow: true,
  listWidth: 250,
  back: "ZORV QENT",
  noConversations: "No conversations yet — tap “+ The House” to message the desk.",
  placeholder: (conversation) =>
    composerPlaceholder(conversation, "Message the House… (type @ to attach Vault or Property)"),
  Avatar: InitialsAvatar,
  showsWhoInHead: true,
  namesAssistant: false,
};
