/*
 * Lists the opportunities that the House offers and shows a document from one of their data rooms
 * in a viewer. `BookRows` reads the list and hands each record to an `OpportunityRow`, which
 * reports a pressed document back through `onOpen`. The choice is held here, above the rows, so
 * there is one viewer for the whole list, and closing it sets the choice back to null.
 */
import { useState } from "react";
import { PanelSection } from "../../ui/primitives/PanelSection";
import { DocumentViewer } from "../../vault/documents/DocumentViewer";
import { BookRows } from "../books/BookRows";
import { corporateBooks } from "../books/corporateBooks";
import { OpportunityRow } from "./OpportunityRow";
import styles from "./opportunities.module.css";
import { type DataRoomDocument, readOpportunity } from "./opportunityRecords";

/** Investments that the House opens to the member one by one, each with a data room of its own. */
export function InvestmentOpportunities() {
  // A room's document has an id and a name but doesn't say where it lies, so the opportunity's
  // title is kept beside it for the viewer's label. Without a title the id stands in: "Data room ·
  // O-2".
  const [open, setOpen] = useState<{ document: DataRoomDocument; of: string } | null>(null);
  return (
    <PanelSection pad={false} label="INVESTMENT OPPORTUNITIES">
      <div className={styles.opportunities}>
        <p className={styles.note}>
          Access is granted per opportunity by the House. Expressions of interest are non-binding.
        </p>
        <BookRows
          records={corporateBooks.opportunities}
          read={readOpportunity}
          what="the investment opportunities"
          empty="No opportunities are open right now."
        >
          {(opportunity) => (
            <OpportunityRow
              opportunity={opportunity}
              onOpen={(document) => setOpen({ document, of: opportunity.title || opportunity.id })}
            />
          )}
        </BookRows>
      </div>
      {open ? (
        <DocumentViewer
          nodeId={open.document.id}
          // It was opened to the member alone.
          shareable={false}
          context={{ label: `Data room · ${open.of}` }}
          onClose={() => setOpen(null)}
        />
      ) : null}
    </PanelSection>
  );
}
