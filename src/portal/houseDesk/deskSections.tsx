import { lazyView } from "../../ui/lazyView";
import type { DeskSection } from "./TheDesk";

const EventLedger = lazyView(async () => (await import("./registers/EventLedger")).EventLedger);

/** The sections of the desk's book, in their order. */
export const DESK_SECTIONS: readonly DeskSection[] = [
  { id: "ledger", label: "Ledger", show: (book) => <EventLedger book={book} /> },
];
