import { asText } from "../../session/requests/replyFields";
import { givenId, type PanelClues, type RecordKind } from "./panelClues";
import type { CustomPanelDescriptor, PanelDescriptor } from "./panelRequest";
import type { PanelAliases } from "./seatPanelAliases";

/** How a seat turns a request into one of its panels. */
export interface SeatPanels {
  /** The first that fits decides; they stand above the seat's names. */
  rules: readonly PanelRule[];
  aliases: PanelAliases;
  /** The panel for a name that the seat doesn't know. */
  otherwise: string;
  /** The panel that was found by its name. */
  open: (wish: PanelClues, key: string) => PanelDescriptor;
}

export interface PanelRule {
  /** Without names it fits any. */
  names?: readonly string[];
  when?: (wish: PanelClues) => boolean;
  open: (wish: PanelClues) => PanelDescriptor;
}

type Details = Omit<CustomPanelDescriptor, "type" | "key" | "title">;

/** A panel with the details that have a value. */
export function customPanel(
  wish: PanelClues,
  key: string,
  title: string,
  details: Details = {},
): CustomPanelDescriptor {
  const known = Object.entries(details).filter(([, value]) => value !== undefined && value !== "");
  return { type: "custom", key, title: wish.title || title, ...Object.fromEntries(known) };
}

/** Opens a panel on the record that this panel is about. */
export function panel(key: string, title: string, kind?: RecordKind, details?: (wish: PanelClues) => Details) {
  return (wish: PanelClues) =>
    customPanel(wish, key, title, { entity_id: kind && wish.record[kind], ...details?.(wish) });
}

export const filtersOf = ({ filters }: PanelClues): Details => (Object.keys(filters).length ? { filters } : {});

export const searchOf = (wish: PanelClues): Details => ({
  ...filtersOf(wish),
  query: asText(wish.request.query) || asText(wish.filters.query),
});

/** Leads to the identity document that the request is about, if it is about one. */
export const identityOf = ({ isAboutIdentity, record }: PanelClues): Details =>
  isAboutIdentity ? { focus_section: "kyc", highlight_doc_id: record.document } : {};

export const isAboutIdentity = (wish: PanelClues) => wish.isAboutIdentity;

export const isAboutQuote = ({ entityType, filters }: PanelClues) =>
  entityType === "corporate_quote" || entityType === "corporate_payment" || Boolean(givenId(filters, "quote_id"));

/** Leads to the list of the Private Office that tells the news: the House's proposals, or the projects in motion. */
export const officeListOf = ({ entityType, eventType }: PanelClues): Details => {
  const news = `${entityType} ${eventType}`;
  return {
    subTab: /proposal/.test(news)
      ? "proposals"
      : /corporate_(?:mandate|milestone|project)/.test(news)
        ? "projects"
        : "",
  };
};

function openCorrespondence(wish: PanelClues): PanelDescriptor {
  const { id, filters, eventType, record } = wish;
  const isMail = id === "email" || id === "mail" || filters.tab === "email" || /^e?mail\./.test(eventType);
  if (isMail) {
    return customPanel(wish, "email", "Email", {
      initialTab: "email",
      entity_id: givenId(filters, "thread_id", "email_id") || record.entity,
      filters: { ...filters, tab: "email" },
    });
  }
  return customPanel(wish, "messages", "Messages & Email", {
    initialTab: "chat",
    entity_id: givenId(filters, "conversation_id") || record.entity,
    filters: { ...filters, tab: "chat" },
  });
}

/** Messages and mail, which every seat but the desk reads in one place. */
export const CORRESPONDENCE: PanelRule = {
  names: ["messages", "messaging", "inbox", "chat", "email", "mail"],
  open: openCorrespondence,
};
