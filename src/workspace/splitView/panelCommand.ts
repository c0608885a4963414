import type { ReactNode } from "react";
import { asText, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import type { PanelLineOptions } from "./chatLine/PanelChatLine";
import type { PlaceRecord } from "./modes/placeSearch";
import type { PanelTable } from "./table/panelTable";

interface CommandFrame {
  /** New for every command: the same record asked for again opens again. */
  seq: number;
  /** "fullscreen" or "full", or "split"; without it the panel stays as it stands. */
  panelMode?: string;
  filters?: ReplyRecord;
  /** Wins over `filters`. */
  panelFilters?: ReplyRecord;
  /** Drops every filter. */
  clear?: boolean;
  replace?: boolean;
}

/** Asks for one of the views that the host has connected. Its further members are the view's own matter. */
export interface CustomPanelCommand extends CommandFrame {
  type: "custom";
  key: string;
  title?: string;
  query?: string;
  entity_id?: string;
  [member: string]: unknown;
}

/** One instruction to the panel beside the chat. */
export type PanelCommand =
  | CustomPanelCommand
  | (CommandFrame & { type: "places"; query?: string; results?: PlaceRecord[]; selectedId?: string })
  | (CommandFrame & {
      type: "doc-search";
      query?: string;
      folderId?: string | number;
      folder_id?: string | number;
      folderName?: string;
      /** The document that is meant, which opens at once. */
      docId?: string;
    })
  | (CommandFrame & { type: "mail-search"; query?: string })
  | (CommandFrame & { type: "url"; url: string })
  | (CommandFrame & { type: "open-mode"; mode: "pick" | "mail" | "map" | "url" })
  | (CommandFrame & { type: "table"; table: PanelTable });

type WithoutSeq<Command> = { [Name in keyof Command as Name extends "seq" ? never : Name]: Command[Name] };
/** What to show; whoever holds the panel counts every asking. */
export type PanelWish = WithoutSeq<PanelCommand>;

/** What a connected view gets: its command, the filters in force, and a way to speak to the conversation. */
export interface CustomPanelInputs extends CustomPanelCommand {
  title: string;
  filters: ReplyRecord;
  panelFilters: ReplyRecord;
  /** The rows that pass the filters in force. */
  filterRows: <Row>(rows: readonly Row[]) => Row[];
  onChatCommand?: SendPanelLine;
}

export type PanelView = (inputs: CustomPanelInputs) => ReactNode;

/** The views that a host connects, by panel key. */
export type PanelCustomViews = Readonly<Record<string, PanelView>>;

/** Hands a line to the host's conversation; `false` says that it can't be taken now. */
export type SendPanelLine = (text: string, options?: PanelLineOptions) => boolean | undefined;

/** The key under which a view is connected; "" when there is none. Keys are written in several ways. */
export function connectedKey(views: PanelCustomViews | undefined, key: unknown): string {
  const given = asText(key).trim();
  const small = given.toLowerCase();
  const spellings = [given, small, small.replaceAll("-", "_"), small.replaceAll("_", "-")];
  return spellings.find((each) => views && Object.hasOwn(views, each) && typeof views[each] === "function") ?? "";
}

/** Why a command can't be shown; null when it can. */
export function validatePanelCommand(command: unknown, customViews?: PanelCustomViews): string | null {
  if (!isRecord(command)) return "No panel action was supplied.";
  switch (command.type) {
    case "places":
    case "doc-search":
    case "mail-search":
      return null;
    case "custom":
      return connectedKey(customViews, command.key)
        ? null
        : "The requested workflow has no connected panel in this workspace.";
    case "table": {
      const { table } = command;
      const isTable = isRecord(table) && Array.isArray(table.rows) && Array.isArray(table.columns);
      return isTable ? null : "The requested table did not return a valid result.";
    }
    case "open-mode":
      return ["pick", "mail", "map", "url"].includes(asText(command.mode))
        ? null
        : "The requested panel mode is unavailable.";
    case "url":
      return /^https?:\/\//.test(asText(command.url)) ? null : "The requested page has no address.";
    default:
      return "The requested panel action is not supported. No result was opened.";
  }
}
