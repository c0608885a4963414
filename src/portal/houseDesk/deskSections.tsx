/*
 * Defines the desk's sections as data: an id, a label, how to show the screen and, for some, a
 * count taken from the book's record. Screens are wrapped in lazyView around a dynamic import, so
 * listing a section doesn't import its screen here. The show functions pass the book on, and two
 * of them also pass a value from the address's search.
 */
import { lazyView } from "../../ui/lazy/lazyView";
import { awaitsQuote } from "./deals/deskDeals";
import type { DeskSection } from "./TheDesk";

/**
 * The modules use named exports, so each loader picks its component out of the imported module.
 */
const ClientRegister = lazyView(async () => (await import("./registers/ClientRegister")).ClientRegister);
const ComplianceConsole = lazyView(async () => (await import("./deals/ComplianceConsole")).ComplianceConsole);
const DeskHome = lazyView(async () => (await import("./deals/DeskHome")).DeskHome);
const DeskWorkspace = lazyView(async () => (await import("./office/DeskWorkspace")).DeskWorkspace);
const EventLedger = lazyView(async () => (await import("./registers/EventLedger")).EventLedger);
const GatesBoard = lazyView(async () => (await import("./deals/GatesBoard")).GatesBoard);
const IntelSupplyDesk = lazyView(async () => (await import("./supply/IntelSupplyDesk")).IntelSupplyDesk);
const MarginBook = lazyView(async () => (await import("./registers/MarginBook")).MarginBook);
const NegotiationDesk = lazyView(async () => (await import("./deals/NegotiationDesk")).NegotiationDesk);
const QuoteDesk = lazyView(async () => (await import("./deals/QuoteDesk")).QuoteDesk);
const StaffLiveLines = lazyView(async () => (await import("./office/StaffLiveLines")).StaffLiveLines);

/** The sections of the desk's book, in their order. */
export const DESK_SECTIONS: readonly DeskSection[] = [
  { id: "home", label: "The Desk", show: (book) => <DeskHome book={book} /> },
  {
    id: "quotes",
    label: "Quote Desk",
    // The same test that fills the Quote Desk's queue, so the number matches the rows listed
    // there. It comes from a plain module, which lets the count work before that screen is loaded.
    count: ({ deals }) => deals.filter(awaitsQuote).length,
    show: (book) => <QuoteDesk book={book} />,
  },
  { id: "negotiation", label: "Negotiation", show: (book) => <NegotiationDesk book={book} /> },
  {
    id: "messages",
    label: "Messages",
    // A search parameter that is absent reads as null; here it becomes undefined, while the
    // workspace below takes the null as it is.
    show: (book, search) => <StaffLiveLines book={book} asked={search.get("client") ?? undefined} />,
  },
  {
    id: "workspace",
    label: "Workspace",
    count: ({ mail }) => mail.inbox.filter(({ read }) => !read).length,
    show: (book, search) => <DeskWorkspace book={book} asked={search.get("tab")} />,
  },
  { id: "gates", label: "Gates", show: (book) => <GatesBoard book={book} /> },
  {
    id: "compliance",
    label: "Compliance",
    // Only clients in "REVIEW" count, so one whose kyc becomes "VERIFIED" leaves the number.
    count: ({ clients }) => clients.filter(({ kyc }) => kyc === "REVIEW").length,
    show: (book) => <ComplianceConsole book={book} />,
  },
  { id: "intel", label: "Intel · Supply", show: (book) => <IntelSupplyDesk book={book} /> },
  { id: "analytics", label: "Analytics", show: (book) => <MarginBook book={book} /> },
  { id: "clients", label: "Clients", show: (book) => <ClientRegister book={book} /> },
  { id: "ledger", label: "Ledger", show: (book) => <EventLedger book={book} /> },
];
