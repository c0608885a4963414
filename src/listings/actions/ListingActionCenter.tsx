/*
 * Draws the panel of actions for one listing and decides which drawer is open. The parent holds
 * the single activeAction key, so the drawers exclude one another, and the buttons here ask for a
 * change through onAction. The offer, the enquiry, the document pack and the viewing each have a
 * useBuyerRequest of their own, but share the closed flag and the callback for closed buyer paths.
 * An accepted request leads to onInterestChange; the interest then comes back as a prop, and its
 * JSON is part of the key the viewings are loaded under.
 */
import { useState } from "react";
import { useKeptText } from "../../session/keptText/useKeptText";
import { useLoaded } from "../../session/loading/useLoaded";
import { raise } from "../../shell/houseEvents";
import { TextAreaField } from "../../ui/fields/Field";
import { useAnswerInSight } from "../../ui/focus/useAnswerInSight";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { LazyPart } from "../../ui/lazy/LazyPart";
import { lazyView } from "../../ui/lazy/lazyView";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { SignGlyph } from "../../ui/primitives/SignGlyph";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { WordButton } from "../../ui/primitives/WordButton";
import { attachPropertyToChat } from "../activeProperty";
import { BuyerPathsClosedBanner } from "../BuyerPathsClosedBanner";
import { dossierPapers } from "../intel/evidenceRows";
import { isListingAvailable } from "../listingAvailability";
import type { ListingActionKey } from "../listingCommands";
import { formatAedAmount } from "../listingFormats";
import type { ListingRecord } from "../listingRecord";
import { viewingsBaseForRole } from "../listingRoutes";
import { isBuyer } from "../listingSeats";
import { INTEREST_REGISTERED_TEXT } from "../listingTexts";
import { ViewingDrawer } from "../viewings/ViewingDrawer";
import { ViewingTracker } from "../viewings/ViewingTracker";
import { loadListingViewings } from "../viewings/viewingRequests";
import { BuyerStatus } from "./BuyerStatus";
import { requestPath, sendInterestNote } from "./buyerRequests";
import { Drawer } from "./Drawer";
import styles from "./ListingActionCenter.module.css";
import type { ListingInterest } from "./listingInterest";
import { NotesDrawer } from "./NotesDrawer";
import { OfferDrawer } from "./OfferDrawer";
import { RequestDrawer } from "./RequestDrawer";
import { useBuyerRequest } from "./useBuyerRequest";
import { useListingNotes } from "./useListingNotes";

/**
 * The dynamic import keeps the purchase drawer out of this module's own static imports, so its
 * code is fetched separately. A static import of the same module added here would undo that.
 */
const BuyPropertyDrawer = lazyView(async () => (await import("../purchase/BuyPropertyDrawer")).BuyPropertyDrawer);

/**
 * Merges one more event into the shared interface, so that raise accepts the name and checks its
 * detail. It exists for the type checker alone and leaves nothing at run time.
 */
declare module "../../shell/houseEvents" {
  interface HouseEvents {
    /** The member wants to see all of a home's dossier. */
    "zq:expand-listing-dossier": { ref: string };
  }
}

interface ListingActionCenterProps {
  base: string;
  role: string;
  listing: ListingRecord;
  interest: ListingInterest | null;
  /** The drawer that is open; conversations open them too. */
  activeAction: ListingActionKey;
  /**
   * An empty string closes whatever is open; any other key replaces the open drawer.
   */
  onAction: (action: ListingActionKey) => void;
  onSelectSection: (section: "all" | "floor_plans") => void;
  saved: boolean;
  onToggleSave: () => void;
  compareRefs: readonly string[];
  onToggleCompare: () => void;
  /** The House has taken a request of the member, or may have: reads how they stand towards the home by now. */
  onInterestChange: () => Promise<void>;
  buyerPathsClosed: boolean;
  onBuyerPathsClosed: () => void;
}

/** Everything a member can do about a home. Another home has an action centre of its own. */
export function ListingActionCenter(props: ListingActionCenterProps) {
  const { base, role, listing, interest, activeAction, onAction, onSelectSection } = props;
  const { saved, compareRefs, onInterestChange, buyerPathsClosed: closed, onBuyerPathsClosed } = props;
  const { ref } = listing;
  const title = listing.title || ref;
  // Spread into all four requests below. Keys written after the spread win, which is how the
  // viewing puts its own onAccepted in place of this one.
  const paths = { closed, onClosed: onBuyerPathsClosed, onAccepted: onInterestChange };
  const offer = useBuyerRequest({ ...paths, standing: interest?.offer_status });
  // The enquiry and the pack follow the same status but are separate requests, so sending one does
  // not turn the other's button busy.
  const enquiry = useBuyerRequest({ ...paths, standing: interest?.status });
  const pack = useBuyerRequest({ ...paths, standing: interest?.status });
  // The draft is kept under the request path alone. The register form adds a suffix to the same
  // path, so the two drafts never overwrite each other.
  const [question, setQuestion, clearQuestion] = useKeptText(requestPath(base, ref, "interest"));
  const notes = useListingNotes(ref, title);

  // Viewings are read from a base that depends on the role, not from the base prop. The tracker
  // gets this one too, while the viewing drawer gets the plain base.
  const viewingsBase = viewingsBaseForRole(role);
  // What the House has moved about this home may have moved a viewing too.
  const viewings = useLoaded(
    `${viewingsBase} ${ref} ${JSON.stringify(interest)}`,
    (signal) => loadListingViewings(viewingsBase, ref, signal),
    { keepsLast: true, onReturn: true },
  );
  // Turning the answer into text lets it be compared by content: a reload that brings an equal
  // list in a new array gives the same string. An undefined answer stays undefined.
  const standing = JSON.stringify(viewings.answer);
  const viewing = useBuyerRequest({
    ...paths,
    standing,
    // A booked viewing changes both the interest and the list of viewings, so both are read again
    // side by side. If either read fails, the whole promise rejects.
    onAccepted: async () => {
      await Promise.all([onInterestChange(), viewings.reload()]);
    },
  });

  const documents = dossierPapers(listing.institutional_intel);
  // Decides whether the Buy button shows and whether the purchase drawer may open. It does not
  // alone decide whether an open drawer stays, which is worked out below.
  const mayBuy = isBuyer(role) && isListingAvailable(listing) && !closed;
  /** Others may reserve the home meanwhile: what the member writes or reads there stays until they close it. */
  const [wasBuying, setBuying] = useState(false);
  // Say the drawer opens while mayBuy is true, so wasBuying becomes true. If the home is then
  // reserved, mayBuy turns false but wasBuying still holds the drawer open. Once activeAction
  // changes, wasBuying falls back to false and the drawer cannot open again. Closed buyer paths
  // end it at once, since both sides of the condition need them open.
  const isBuying = activeAction === "buy_property" && (mayBuy || (wasBuying && !closed));
  // React allows a component to set its own state while rendering and renders again before its
  // children. The comparison is what stops a loop: on the second pass both values are equal.
  if (isBuying !== wasBuying) setBuying(isBuying);
  /** A purchase request that found the buyer paths closed: its form goes with them. */
  const [refusal, setRefusal] = useState<object>();
  const closedBanner = useAnswerInSight<HTMLParagraphElement>(refusal);
  /** Some drawers hold the button that closes them. */
  const centre = useFocusKept<HTMLElement>(activeAction);
  // With "enquire" open, pressing Enquire sends an empty string and closes it, while pressing Make
  // an Offer sends "make_offer" and swaps the drawers.
  const toggle = (action: ListingActionKey) => onAction(activeAction === action ? "" : action);
  // Gives a button its press handler and its aria-expanded together, so what assistive technology
  // announces follows the same key that opens the drawer.
  const drawer = (action: ListingActionKey) => ({
    "aria-expanded": activeAction === action,
    onClick: () => toggle(action),
  });

  return (
    <section ref={centre} tabIndex={-1} className={styles.centre} aria-label="Property actions">
      {closed ? <BuyerPathsClosedBanner ref={closedBanner} /> : null}
      <span className={styles.label}>PRIMARY ACTIONS:</span>
      <div className={styles.actions}>
        <PortalButton
          small
          onClick={() => {
            // Closes any drawer and selects the whole listing before asking for the full dossier.
            // The event carries the ref because its name does not say which home is meant.
            onAction("");
            onSelectSection("all");
            raise("zq:expand-listing-dossier", { ref });
          }}
        >
          View Property Dossier
        </PortalButton>
        <PortalButton small {...drawer("book_viewing")}>
          Book a Viewing
        </PortalButton>
        {mayBuy ? (
          <PortalButton primary={activeAction !== "buy_property"} className={styles.buy} {...drawer("buy_property")}>
            Buy Property
          </PortalButton>
        ) : null}
        <PortalButton small {...drawer("make_offer")}>
          Make an Offer
        </PortalButton>
        <PortalButton small {...drawer("enquire")}>
          Enquire
        </PortalButton>
      </div>
      <span className={styles.label}>ACTIVE IN CHAT CONTEXT · {ref}</span>
      {/* biome-ignore lint/a11y/useSemanticElements: no form's fields */}
      <div role="group" aria-label="Property tools" className={styles.tools}>
        <span className={styles.label}>PROPERTY TOOLS:</span>
        <WordButton
          sign="chat"
          onClick={() => {
            // The property is attached before the notice opens, since the notice states that it is
            // attached. This button does not toggle: a second press attaches again, and Dismiss
            // closes the notice.
            attachPropertyToChat(listing);
            onAction("message_qent");
          }}
        >
          Message The Qent
        </WordButton>
        <WordButton sign="star" className={saved ? styles.on : undefined} onClick={props.onToggleSave}>
          {saved ? "Saved Property" : "Save Property"}
        </WordButton>
        <WordButton sign="swap" onClick={props.onToggleCompare}>
          {compareRefs.includes(ref) ? `In Comparison (${compareRefs.length})` : "Compare Properties"}
        </WordButton>
        <WordButton {...drawer("add_notes")}>
          {notes.notes.length > 0 ? `Add Notes (${notes.notes.length})` : "Add Notes"}
        </WordButton>
        <WordButton
          aria-expanded={activeAction === "request_documents"}
          onClick={() => {
            // Written out instead of spreading drawer() because the press does two things. The
            // floor plans are selected on the press that closes the drawer as well as on the one
            // that opens it.
            toggle("request_documents");
            onSelectSection("floor_plans");
          }}
        >
          Request Documents
        </WordButton>
      </div>

      <ViewingDrawer
        open={activeAction === "book_viewing"}
        base={base}
        refId={ref}
        title={title}
        request={viewing}
        viewings={viewings.answer}
        onRequested={(asked) => {
          // Puts the requested viewing first and drops an older entry with the same id, so none
          // appears twice. With ids 7, 8 and 9 and a new answer for 8, the list becomes 8, 7, 9.
          // With no list loaded yet it holds just the new one.
          const others = (viewings.answer ?? []).filter(({ id }) => id !== asked.id);
          viewings.setAnswer([asked, ...others]);
        }}
      />
      {isBuying ? (
        <LazyPart>
          <BuyPropertyDrawer
            base={base}
            role={role}
            listing={listing}
            interest={interest}
            onClose={() => onAction("")}
            onSubmitted={onInterestChange}
            onPathsClosed={() => {
              // A new object differs from the last one by identity, so a second refusal still
              // counts as a change; setting a flag to true again would not. The state lives here
              // because the drawer is unmounted once the paths are closed.
              setRefusal({});
              onBuyerPathsClosed();
            }}
          />
        </LazyPart>
      ) : null}
      <OfferDrawer
        open={activeAction === "make_offer"}
        base={base}
        listing={listing}
        interest={interest}
        request={offer}
        onAnswer={() => {
          // The House's question about an offer is answered through the enquiry drawer. The
          // enquiry is cleared first, so the outcome of an earlier question does not stand there
          // when it opens.
          enquiry.clear();
          onAction("enquire");
        }}
      />
      <RequestDrawer
        open={activeAction === "enquire"}
        caption={`DIRECT PROPERTY ENQUIRY · ${title}`}
        request={enquiry}
        interest={interest}
        another="Ask Another Question"
        onSubmit={() =>
          enquiry.run(async () => {
            // A question that is empty or only spaces is replaced by this standard one, so the
            // House never gets a bare prefix.
            const asked = question.trim() || "Please share full underwriting and availability details.";
            // Enquiries and pack requests go out through the same call with the same base and ref;
            // the prefix in brackets is what tells them apart in the text.
            await sendInterestNote(base, ref, `[PROPERTY ENQUIRY] ${asked}`);
            // Comes after the await on purpose: a failed sending throws before this line, and the
            // member keeps what they wrote.
            clearQuestion();
            return INTEREST_REGISTERED_TEXT;
          })
        }
      >
        <TextAreaField
          label="Property enquiry"
          labelHidden
          placeholder="Ask about service charges, view orientation, handover schedule, payment plan or tenancy…"
          value={question}
          onChange={(event) => setQuestion(event.target.value)}
        />
        <PortalButton small type="submit" disabled={enquiry.busy}>
          {enquiry.busy ? "Sending…" : "Send Enquiry"}
        </PortalButton>
      </RequestDrawer>
      {activeAction === "message_qent" ? (
        <div className={styles.attached} role="status">
          <p>
            <SignGlyph sign="check" /> Property context ({title} · {formatAedAmount(listing.price)}) attached to The
            Qent Chat. Continue typing in the main chat bar.
          </p>
          <WordButton onClick={() => onAction("")}>Dismiss</WordButton>
        </div>
      ) : null}
      <NotesDrawer open={activeAction === "add_notes"} title={title} {...notes} />
      <Drawer
        open={activeAction === "request_documents"}
        caption="BROCHURES, FLOOR PLANS & CERTIFIED DOSSIER DOCUMENTS"
        onSubmit={() =>
          pack.run(async () => {
            // The text is fixed but for the title and ref. For a home without a title both places
            // show the ref, as title falls back to it.
            await sendInterestNote(
              base,
              ref,
              `[DOCUMENT PACK REQUEST] Please release the full Brochure, Architectural Floor Plans, Payment Plan Schedule, and Title/SPA Dossier for ${title} (${ref}).`,
            );
            return "Document pack requested — The Qent has unlocked the floor plan view and queued the full brochure pack.";
          })
        }
      >
        <p className={styles.note}>
          Architectural floor plans and gallery assets are displayed below. You may also request the complete certified
          document pack (Brochure, CAD Floor Plans, Payment Schedule & Draft SPA) from The Qent.
        </p>
        {documents.length > 0 ? (
          <div className={styles.documents}>
            {documents.map(({ name, role }) => (
              <StatusChip key={name}>
                {name} ({role.replaceAll("_", " ").toUpperCase() || "DOCUMENT"})
              </StatusChip>
            ))}
          </div>
        ) : null}
        <div className={styles.tools}>
          <PortalButton small type="submit" disabled={pack.busy}>
            {pack.busy ? "Requesting Pack…" : "Request Brochure, Floor Plans & SPA Pack"}
          </PortalButton>
          <WordButton onClick={() => onSelectSection("floor_plans")}>Jump to Floor Plans</WordButton>
        </div>
        <BuyerStatus request={pack} />
      </Drawer>

      <ViewingTracker
        base={viewingsBase}
        role={role}
        refId={ref}
        viewings={viewings}
        standing={standing}
        onUpdated={onInterestChange}
      />
    </section>
  );
}
