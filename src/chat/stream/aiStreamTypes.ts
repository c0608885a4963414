import type { UserContentBlock } from "../../vault/filing/modelContent";

/** A recording to put into words; `data` is the base64 payload alone, without the prefix of a data address. */
export interface AiAudioBlock {
  type: "audio";
  source: { type: "base64"; media_type: string; data: string };
}

/** A turn as the model reads it. */
export interface AiMessage {
  role: "user" | "assistant";
  content: string | (UserContentBlock | AiAudioBlock)[];
}

/** A document or record that the member attached or named with "@". */
export interface ChatContextReference {
  kind: string;
  id: string;
  title: string;
  badge: string;
}

/** A document that an earlier message of the conversation brought. */
export interface UploadedReference {
  kind: "vault";
  id: string;
  node_id: string;
  title: string;
  source: "upload";
}

/** What a surface knows about a turn; surfaces add members of their own. */
export interface ChatTurnContext {
  turnSource?: "followup" | "suggestion";
  /** The member asked for a panel in so many words. */
  explicitPanel?: boolean;
  activeListing?: {
    ref: string;
    title: string;
    community: string;
    price: number | string | null;
    is_client_disposal: boolean;
  };
  attachments?: readonly (ChatContextReference | UploadedReference)[];
  mentions?: ChatContextReference[];
  [member: string]: unknown;
}

export type AiSurface =
  "client-concierge" | "client-corporate-concierge" | "corporate" | "desk-corporate" | "calendar-concierge";

/** The body of a request for a reply. */
export interface AiStreamRequest {
  messages: AiMessage[];
  system?: string;
  surface?: AiSurface;
  conversation_id?: string;
  context?: ChatTurnContext;
  stream?: boolean;
  tools?: boolean;
  purpose?: "transcribe";
}

/** An instruction to the workspace. The chat hands it on as it came; whoever applies it reads its members. */
export interface UiDirective {
  type?: unknown;
  [member: string]: unknown;
}

/** One data line of a reply stream. It is outside input: every member may be missing or of another kind. */
export interface AiStreamEvent {
  /** {`text`}: the next piece of the reply. */
  delta?: unknown;
  /** The next piece of the reply, for lines without a `delta`. */
  text?: unknown;
  type?: unknown;
  ui_directive?: unknown;
  /** A tool call or its result, web searches among them. */
  tool?: unknown;
  /** Asks the member to approve a proposed operation. */
  approval?: unknown;
  /** {`message`} */
  error?: unknown;
  /** {`activity`}: what the desk is doing, in a few words. */
  meta?: unknown;
  inline_card?: unknown;
  /** Reply text of "token" events. */
  token?: unknown;
  [member: string]: unknown;
}
