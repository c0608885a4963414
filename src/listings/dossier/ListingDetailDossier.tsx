/*
 * Shows one home and gathers what the member, the conversation and the House do to it. The record,
 * its evidence and the state of its pictures come from `useListingRecord`; the section, the open
 * drawer and a refusal are kept here and handed down, so that tabs, buttons and page events change
 * the same state. Until there is a record, the body holds the matches and an error or a loading
 * line. Buyer requests report back in two ways: one lets the parent read the interests again, the
 * other closes the buyer paths while this view stays mounted.
 */
import { useLayoutEffect, useRef, useState } from "react";
import { useHouseEvent } from "../../shell/useHouseEvent";
import { bringToTop } from "../../ui/focus/bringToTop";
import { isFocusLost } from "../../ui/focus/isFocusLost";
import { LazyPart } from "../../ui/lazy/LazyPart";
import { lazyView } from "../../ui/lazy/lazyView";
import { Tabs } from "../../ui/panels/Tabs";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { FactLine, factLine } from "../../ui/primitives/FactLine";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { WordButton } from "../../ui/primitives/WordButton";
import { ListingActionCenter } from "../actions/ListingActionCenter";
import { AnswerHouse, ListingInterestStatus } from "../actions/ListingInterestStatus";
import { type ListingInterest, readInterests } from "../actions/listingInterest";
import { RegisterInterestForm } from "../actions/RegisterInterestForm";
import { attachPropertyToChat } from "../activeProperty";
import { PropertyIntelligenceDossier } from "../intel/PropertyIntelligenceDossier";
import { ListingBlock } from "../ListingBlock";
import { ListingSection } from "../ListingSection";
import {
  DOSSIER_SECTIONS,
  isDossierSection,
  isListingAction,
  type ListingActionKey,
  type ListingDossierSection,
} from "../listingCommands";
import { formatAedAmount, formatListingPsf, listingLocationLine } from "../listingFormats";
import { type ListingRecord, listingTitle } from "../listingRecord";
import { LISTING_BADGE_LABEL } from "../listingTexts";
import { ListingMediaGallery } from "../media/ListingMediaGallery";
import { ListingThumbnail } from "../media/ListingThumbnail";
import { IntelligencePending } from "./IntelligencePending";
import styles from "./ListingDetailDossier.module.css";
import { ListingSpecifications } from "./ListingSpecifications";
import { RequirementMatches, type RequirementMatchesProps } from "./RequirementMatches";
import { useListingRecord } from "./useListingRecord";

/**
 * The import sits inside the function, so the modal's code is a chunk of its own, and the named
 * export is picked out of the loaded module.
 */
const UniversalShareModal = lazyView(
  async () => (await import("../../vault/sharing/UniversalShareModal")).UniversalShareModal,
);

const BADGE = LISTING_BADGE_LABEL.toUpperCase();

interface ListingDetailDossierProps extends RequirementMatchesProps {
  /** The seat's listings base. */
  base: string;
  /**
   * May change while the view stays mounted. The state below then carries over, the refusal
   * included, whereas the action centre and the interest form are keyed by the record's reference
   * and start afresh.
   */
  refId: string;
  /** The row that the member came from: it stands in until the listing itself is there. */
  initialSummary?: ListingRecord | null;
  /**
   * Read at mounting alone, as is the initial action: a later value moves neither the tab nor the
   * drawer.
   */
  initialSection?: ListingDossierSection;
  /** A drawer of the action centre to open. */
  initialAction?: ListingActionKey;
  savedRefs?: readonly string[];
  /**
   * Called with the reference that was asked for, not with the record's.
   */
  onToggleSave?: (ref: string) => void;
  /** Unlike the toggle it only adds: "save this" must not drop a saved home. */
  onSave?: (ref: string) => void;
  compareRefs?: readonly string[];
  onToggleCompare?: (ref: string) => void;
  onCompare?: (ref: string) => void;
  /**
   * Goes before the interests that come with the record; null or undefined lets those speak.
   */
  myInterest?: ListingInterest | null;
  /**
   * The buyer forms get its promise, so whoever waits for them also waits for the new reading.
   */
  onInterestChange?: () => Promise<void>;
  /**
   * Can close the paths from outside, but false doesn't reopen them after a refusal met here.
   */
  buyerPathsClosed?: boolean;
  /**
   * Reached by the button in the head and by the command "back".
   */
  onBack?: () => void;
  /** Back to all listings, whatever the conversation asked for. */
  onClearFilter?: () => void;
}

/** One listing of the House: what it is, its pictures, what its price rests on, and the ways to ask for it. */
export function ListingDetailDossier(props: ListingDetailDossierProps) {
  const { base, refId, initialSummary, initialSection = "all", onSave, onCompare, onBack, onClearFilter } = props;
  // The row counts only for the home it belongs to: with ZQ-1 opened, a row of ZQ-2 leaves the
  // loading line in place.
  const found = useListingRecord(base, refId, initialSummary);
  // Pending and unknown pictures differ. Pending ones are passed on to the galleries, which keep
  // their headings; unknown ones take both picture blocks away, so that a failed reading isn't
  // shown as a home without pictures. An error can stand above a record that is still shown, and
  // `reload` is what its retry calls.
  const { record, picturesPending, picturesUnknown, error, intelLoading, reload } = found;
  const [section, setSection] = useState<ListingDossierSection>(initialSection);
  // Shared by the action centre, the commands and the answer to a House reply, each of which may
  // open a drawer.
  const [action, setAction] = useState<ListingActionKey>(props.initialAction ?? "");
  // The share dialog is rendered only while this is true, so closing it also drops its state.
  const [sharing, setSharing] = useState(false);
  /** The House has refused a buyer's request: it would refuse the next one too. */
  const [refused, setRefused] = useState(false);
  // Nothing sets `refused` back, so one refusal holds for each home shown until the view is
  // unmounted.
  const buyerPathsClosed = Boolean(props.buyerPathsClosed) || refused;
  // The parent's word comes first, then the first usable interest in the record. With null from
  // the parent and one open interest in the record, the open one is shown; with neither, null.
  const interest = props.myInterest ?? readInterests(record?.my_interests)[0] ?? null;
  // Being async, it gives a promise even where the parent passed no callback, and turns anything
  // the callback throws into a rejection that the awaiting form can handle.
  const onInterestChange = async () => props.onInterestChange?.();
  const dossier = useRef<HTMLDivElement>(null);
  const sections = useRef<HTMLDivElement>(null);

  // Before a drawer that opens with it scrolls itself into sight.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another home begins at its top, below a comparison too
  useLayoutEffect(() => {
    // The enclosing section is scrolled, not this element, so that the head with its title and
    // back button comes into sight too.
    dossier.current?.closest("section")?.scrollIntoView({ block: "start" });
    // Takes the focus only where it has been lost, so that somebody typing elsewhere isn't
    // interrupted. `preventScroll` keeps the position that was just set.
    if (isFocusLost(dossier.current)) dossier.current?.focus({ preventScroll: true });
  }, [refId]);

  useHouseEvent("zq:listings-detail-command", ({ section: named, action }) => {
    // The section goes before the action, and an empty one gives way to it. This `action` is the
    // event's and hides the state of the same name inside the handler.
    const asked = named || action || "";
    // Tried in order: a section, then the three fixed words, then a drawer. A word that fits none
    // of them changes nothing.
    if (isDossierSection(asked)) {
      setSection(asked);
      // On a narrow panel the sections begin far below.
      if (asked !== "all") sections.current?.scrollIntoView({ block: "start" });
    } else if (asked === "back") onBack?.();
    else if (asked === "save_property") onSave?.(refId);
    else if (asked === "compare") onCompare?.(refId);
    else if (isListingAction(asked)) {
      // The action centre gets the drawer by this state, just as if it had been opened there.
      setAction(asked);
      // The drawer for documents opens beside the floor plans, so the tab moves along with it.
      if (asked === "request_documents") setSection("floor_plans");
      // Before the record is there this does nothing, as attaching null returns at once.
      if (asked === "message_qent") attachPropertyToChat(record);
    }
  });

  useHouseEvent("zq:expand-listing-dossier", () => {
    // The sections are rendered with the record only; an event that comes sooner is dropped, not
    // kept for later.
    if (!sections.current) return;
    bringToTop(sections.current, sections.current);
    // Moves the keyboard along with the view, without a second scroll that could undo the first.
    sections.current.focus({ preventScroll: true });
  });

  // Until the record is there the reference serves as the title, so the share dialog has a name
  // from the start.
  const title = record ? listingTitle(record) : refId;
  const location = listingLocationLine(record, title);
  // With "all" each part is shown; with "specs" the specifications are and the gallery isn't.
  // Under "all" the evidence is also told to hide its media, since the two galleries are on the
  // page already.
  const shows = (part: ListingDossierSection) => section === "all" || section === part;
  return (
    <ListingSection
      label={record ? `${title} · ${BADGE}` : BADGE}
      onBack={onBack}
      right={
        <>
          {interest ? (
            <span className={styles.standing}>
              <ListingInterestStatus interest={interest} brief />
            </span>
          ) : null}
          {props.wish && onClearFilter ? <WordButton onClick={onClearFilter}>All Listings</WordButton> : null}
          <WordButton onClick={() => setSharing(true)}>Share</WordButton>
        </>
      }
    >
      <div ref={dossier} tabIndex={-1} className={styles.dossier}>
        <RequirementMatches {...props} />
        <ErrorStrip onRetry={reload}>{error}</ErrorStrip>
        {record || error ? null : <SpacedLabel>LOADING…</SpacedLabel>}
        {record ? (
          <>
            <header className={styles.head}>
              <ListingThumbnail
                base={base}
                refId={record.ref}
                title={title}
                community={record.community}
                unitType={record.unit_type}
                mediaCount={record.media_count}
              />
              <div>
                <p className={styles.title}>{title}</p>
                {location ? (
                  <p className={styles.location}>
                    <FactLine>{location}</FactLine>
                  </p>
                ) : null}
              </div>
              {interest?.house_reply ? (
                <p className={styles.reply}>
                  Qent Reply: {interest.house_reply}{" "}
                  <AnswerHouse interest={interest} onAnswer={() => setAction("enquire")} />
                </p>
              ) : null}
              <div className={styles.marks}>
                <span>
                  <FactLine>{factLine([BADGE, "MARKETED BY ZORV QENT", record.ref])}</FactLine>
                </span>
                {record.own ? <StatusChip tone="green">YOUR INVENTORY</StatusChip> : null}
              </div>
            </header>
            <div className={styles.price}>
              <SpacedLabel>ASKING PRICE</SpacedLabel>
              <strong>{formatAedAmount(record.price)}</strong>
              <small>{formatListingPsf(record.price, record.size_sqft)}</small>
            </div>
            <div className={styles.centre}>
              <ListingActionCenter
                key={record.ref}
                base={base}
                role={props.role ?? "client"}
                listing={record}
                interest={interest}
                activeAction={action}
                onAction={setAction}
                onSelectSection={setSection}
                saved={Boolean(props.savedRefs?.includes(refId))}
                onToggleSave={() => props.onToggleSave?.(refId)}
                compareRefs={props.compareRefs ?? []}
                onToggleCompare={() => props.onToggleCompare?.(refId)}
                onInterestChange={onInterestChange}
                buyerPathsClosed={buyerPathsClosed}
                onBuyerPathsClosed={() => setRefused(true)}
              />
            </div>
            <div ref={sections} tabIndex={-1} className={styles.sections}>
              <Tabs label="Property listing sections" tabs={DOSSIER_SECTIONS} selected={section} onSelect={setSection}>
                <div className={styles.parts}>
                  {shows("specs") ? <ListingSpecifications d={record} /> : null}
                  {shows("gallery") && !picturesUnknown ? (
                    <ListingBlock heading="PROPERTY IMAGE GALLERY">
                      <ListingMediaGallery d={record} filterRole="photo" pending={picturesPending} />
                    </ListingBlock>
                  ) : null}
                  {shows("floor_plans") && !picturesUnknown ? (
                    <ListingBlock heading="ARCHITECTURAL FLOOR PLANS & LAYOUTS (CLICK TO ZOOM)">
                      <ListingMediaGallery d={record} filterRole="floor_plan" pending={picturesPending} />
                    </ListingBlock>
                  ) : null}
                  {shows("intel") ? (
                    <PropertyIntelligenceDossier
                      intel={record.institutional_intel}
                      d={record}
                      hideMedia={section === "all"}
                    />
                  ) : null}
                  {shows("intel") && intelLoading && !record.institutional_intel ? <IntelligencePending /> : null}
                </div>
              </Tabs>
              <p className={styles.contact}>
                Contact: {record.contact?.name || "Zorv Qent"} — the single point of contact.
              </p>
              {record.own ? null : (
                <RegisterInterestForm
                  key={record.ref}
                  base={base}
                  refId={record.ref}
                  interest={interest}
                  onInterestChange={onInterestChange}
                  buyerPathsClosed={buyerPathsClosed}
                  onBuyerPathsClosed={() => setRefused(true)}
                />
              )}
            </div>
          </>
        ) : null}
      </div>
      {sharing ? (
        <LazyPart dialog={{ label: `Share ${title}`, onClose: () => setSharing(false) }}>
          <UniversalShareModal
            item={{ kind: "property", id: record?.ref ?? refId, title, subtitle: location }}
            seat={props.role}
            onClose={() => setSharing(false)}
          />
        </LazyPart>
      ) : null}
    </ListingSection>
  );
}
