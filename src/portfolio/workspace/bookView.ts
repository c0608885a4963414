import type { ReplyRecord } from "../../session/requests/replyFields";
import type { PortfolioCurrency } from "../../ui/formats/moneyText";
import type { ManagedProperty, PortfolioSummary } from "../book/managedPropertyRecords";

/** What the workspace's tabs show: all of it read once, above them. */
export interface BookView {
  /** Undefined until it was read; archived holdings are among them. */
  assets?: readonly ManagedProperty[];
  /** What stands in their place until then. */
  unread: string;
  summary?: PortfolioSummary;
  currency: PortfolioCurrency;
  /** Signed purchases that aren't in the book yet. */
  settled: readonly ReplyRecord[];
}

/** What can be done from more than one tab. */
export interface BookActs {
  openDossier: (id: string) => void;
  refreshValuation: (id: string) => void;
  /** Has the House sell a holding. */
  dispose: (id: string) => void;
  askConcierge?: (prompt: string) => void;
  addProperty: () => void;
  importCsv: () => void;
  /** Takes a signed purchase into the book. */
  promote: (roomId: string) => void;
}
