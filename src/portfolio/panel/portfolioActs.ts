import type { Told } from "../../session/actions/useAction";
import type { SettledTitle } from "./holdingRows";
import type { DeedUploads } from "./titleDeedUpload";

/** What can be done with the client's titles and sales, from a row or a dossier. */
export interface PortfolioActs {
  open: (id: string) => void;
  /** What the sale has come of, where the member has just begun it: its row comes into sight. */
  begun: (id: string) => object | null;
  /** Opens the form in which a home is given to the House to sell. */
  sell: (title?: SettledTitle) => void;
  sign?: (requestId?: string) => void;
  withdrawDisposal: (id: string) => void;
  /** A withdrawal is under way. */
  busy: boolean;
  /** How the last withdrawal ended, by its sale. */
  told: Readonly<Record<string, Told>>;
  deeds: DeedUploads;
}
