import type { ReplyRecord } from "../../session/requests/replyFields";

declare module "../../shell/houseEvents" {
  interface HouseEvents {
    /** Asks for a panel beside the conversation; the seat decides which one that is. */
    "zq:open-panel": OpenPanelRequest;
  }
}

/** A wish for a panel. A sender sets only what it knows: a notification may name nothing but the record. */
export interface OpenPanelRequest {
  /** A panel key of the seat, or one of its many aliases. */
  id?: string;
  /** The same, where notifications and cards put it. */
  panel_id?: string;
  title?: string;
  filters?: object;
  /** Further filters, which `filters` overrides. */
  target_filters?: object;
  target_panel_filters?: object;
  /** The notification or the card that it comes from. */
  notif?: object;
  event_type?: string;
  entity_type?: string;
  /** The record to open or focus. */
  entity_id?: string;
  focus_id?: string;
  /** What to do with that record, such as "deed_followup". */
  focus_action?: string;
  query?: string;
  subTab?: string;
  /** What a purchase or disposal mandate begins with. */
  prefill?: object;
  /** No mandate card in the conversation, only the panel. */
  skipChatStage?: boolean;
  fromUrlSearch?: boolean;
  /** Drops the filters of the panel. */
  clear?: boolean;
  /** Carried for the panels of partner seats. */
  submission_id?: string;
  project_id?: string;
  openNewListing?: boolean;
}

/** A panel view of the seat and what it begins with. */
export interface CustomPanelDescriptor {
  type: "custom";
  key: string;
  title: string;
  entity_id?: string;
  filters?: ReplyRecord;
  query?: string;
  initialTab?: "chat" | "email";
  subTab?: string;
  /** The request is about an identity document, which the panel highlights. */
  focus_section?: "kyc";
  highlight_doc_id?: string;
  focus_action?: string;
}

/** The search among the member's documents, which every seat's workspace has built in. */
export interface DocumentSearchDescriptor {
  type: "doc-search";
  title: string;
  query: string;
}

export type PanelDescriptor = CustomPanelDescriptor | DocumentSearchDescriptor;
