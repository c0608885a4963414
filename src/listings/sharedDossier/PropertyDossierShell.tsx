/*
 * Opens one property for any seat, with its sections as tabs, and takes edits in place. The outer
 * part settles which tab is wanted, whether by the host, a click or the conversation, and shows a
 * notice while there is no record. The inner part holds the open record, the unit, the draft note
 * and the open dialogs. A saved field changes that record, and the title, media and tabs are
 * worked out from it on the next draw, until the host brings a record with other values. While a
 * property is open its context is told to the rest of the page, and it is withdrawn on change or
 * close.
 */
import { Activity, type ReactNode, useEffect, useState } from "react";
import { InventoryBadges } from "../../inventory/badges/InventoryBadges";
import { normalizeInventoryAudience } from "../../inventory/provenance/inventoryAudience";
import {
  asList,
  asRecord,
  asText,
  firstId,
  firstPresent,
  firstText,
  type ReplyRecord,
} from "../../session/requests/replyFields";
import { useHouseEvent } from "../../shell/useHouseEvent";
import { useHoldsWords } from "../../ui/dialogs/heldWords";
import { type AreaUnit, formatPerSqmPrice, formatPsfPrice } from "../../ui/formats/areaPrices";
import { counted } from "../../ui/formats/counted";
import { formatAedPrice } from "../../ui/formats/propertyText";
import { LazyPart } from "../../ui/lazy/LazyPart";
import { lazyView } from "../../ui/lazy/lazyView";
import { Tabs } from "../../ui/panels/Tabs";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { InventoryChip } from "../../ui/primitives/InventoryChip";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import { WordButton } from "../../ui/primitives/WordButton";
import type { DocApi } from "../../vault/documents/documentsClient";
import { PropertyHeroThumb } from "../../vault/media/PropertyHeroThumb";
import { useListingNotes } from "../actions/useListingNotes";
import { syncActivePropertyContext } from "../activeProperty";
import { ListingBlock } from "../ListingBlock";
import { availabilityLabel } from "../listingAvailability";
import { DocumentsTab } from "./DocumentsTab";
import { DossierIntelligencePanel } from "./DossierIntelligencePanel";
import { DossierProvenanceCard, type OpenPerson } from "./DossierProvenanceCard";
import { derivativeMediaOf, vaultMediaOf } from "./dossierMedia";
import { dossierContext, dossierTitle, intelOf, mayEdit, shownRef, surroundingsOf } from "./dossierRecord";
import { dossierRef, saveDossierField } from "./dossierRequests";
import { MediaTab, NO_PHOTOS } from "./MediaTab";
import { NotesTab } from "./NotesTab";
import { OverviewTab } from "./OverviewTab";
import styles from "./PropertyDossierShell.module.css";

const DocumentViewer = lazyView(async () => (await import("../../vault/documents/DocumentViewer")).DocumentViewer);
const UniversalShareModal = lazyView(
  async () => (await import("../../vault/sharing/UniversalShareModal")).UniversalShareModal,
);

/**
 * Their order is the order on the page, with the host's own tabs after them. The literal ids let
 * the compiler check comparisons such as the one that leaves out intelligence.
 */
const DOSSIER_TABS = [
  { id: "overview", label: "Overview" },
  { id: "media", label: "Media & Floor Plans" },
  { id: "documents", label: "Documents" },
  { id: "intelligence", label: "Qent Intelligence" },
  { id: "notes", label: "Notes & Actions" },
] as const;

/** What the conversation calls the tabs. */
const COMMANDS: Readonly<Record<string, string>> = {
  all: "overview",
  specs: "overview",
  overview: "overview",
  gallery: "media",
  floor_plans: "media",
  media: "media",
  photos: "media",
  documents: "documents",
  request_documents: "documents",
  intel: "intelligence",
  intelligence: "intelligence",
  notes: "notes",
  actions: "notes",
};

/**
 * A tab the host adds. render is asked first with the open record, saved changes included; content
 * is used when render is missing or gives null or undefined.
 */
interface ExtraTab {
  /**
   * Compared as a string, so 7 and "7" are one tab. It must differ from the dossier's own ids, or
   * both sections would be drawn together.
   */
  id: string | number;
  label: string;
  /**
   * Left out when missing or "". A 0 is still shown, as in "Lease · 0".
   */
  badge?: string | number;
  render?: (record: ReplyRecord) => ReactNode;
  content?: ReactNode;
}

/**
 * Just one of property and data is needed. With neither, nothing is drawn unless loading or error
 * is set.
 */
export interface PropertyDossierShellProps {
  /**
   * Goes before data; null counts as not given.
   */
  property?: object | null;
  /** The property, as callers that don't say `property` name it. */
  data?: object | null;
  /** The member's seat. */
  audience?: string;
  /** Opens documents and the vault's pictures. */
  docApi?: DocApi;
  backLabel?: string;
  /**
   * Without it there is no back button, and the conversation's "back" does nothing.
   */
  onBack?: () => void;
  headerActionsSlot?: ReactNode;
  overviewExtraSlot?: ReactNode;
  /** Stands in place of the House's evidence. */
  intelligenceSlot?: ReactNode;
  /**
   * Stands above the notes, in the same tab.
   */
  notesActionsSlot?: ReactNode;
  extraTabs?: readonly ExtraTab[];
  /**
   * Read once, when the dossier first appears; a later change doesn't move the member.
   */
  defaultTab?: string;
  /** The host chooses the tab. */
  activeTab?: string;
  /**
   * Called for each choice, the conversation's included. A host that sets activeTab must answer by
   * changing it, or the tab stays as it was.
   */
  onTabChange?: (tab: string) => void;
  /**
   * Adds to what the seat may do: true lets a client edit, while false doesn't take editing from
   * the House. Even true needs a reference or onSaveSpec.
   */
  canEdit?: boolean;
  /** Saves in place of the House's listings. */
  onSaveSpec?: (fieldKey: string, value: unknown, record: ReplyRecord) => unknown;
  /** The host is loading the record. */
  loading?: boolean;
  /**
   * Seen only while there is no record and nothing is loading.
   */
  error?: string;
  onRetry?: () => void;
  /** Its pictures and documents are still being loaded. */
  detailHydrating?: boolean;
  /** Not all of its documents could be read: reads them again. */
  onReadDocuments?: () => unknown;
  saved?: boolean;
  /** The member's own, or released to them alone: there is no listing to share, to value anew or to be available. */
  isPrivate?: boolean;
  /** How the House stands to the property isn't told. */
  hidesRepresentation?: boolean;
  /**
   * Takes the place of the built-in viewer. The document comes along when the section that opened
   * it passed one.
   */
  onOpenDocument?: (nodeId: string, document?: ReplyRecord) => void;
  onOpenClient?: OpenPerson;
  onOpenAgent?: OpenPerson;
  dataTestId?: string;
}

/** The dossier of one property, the same for every seat; each sees and changes what it may. */
export function PropertyDossierShell({ property, data, ...props }: PropertyDossierShellProps) {
  const { loading, error, onRetry, onBack, onTabChange, activeTab, defaultTab = "overview" } = props;
  const given = property ?? data ?? null;
  // Kept out here, above the part that is keyed by reference, so moving on to another property
  // stays on the same tab.
  const [chosen, setChosen] = useState(defaultTab);

  const selectTab = (tab: string) => {
    // With activeTab set the host owns the choice, and a copy kept here could disagree with it.
    if (activeTab === undefined) setChosen(tab);
    onTabChange?.(tab);
  };
  // Stays undefined without onBack, so the button and the command can both test for it.
  const goBack =
    onBack &&
    (() => {
      // Withdrawn before the host is told, because the host may leave the dossier on the page, and
      // then no clean-up would do it.
      syncActivePropertyContext(null);
      onBack();
    });
  useHouseEvent("zq:listings-detail-command", ({ section, action }) => {
    // A section wins over an action when both are given.
    const asked = section || action || "";
    // Asks for own keys only: a word such as "constructor" would otherwise find something
    // inherited by the object and pass for a tab.
    const tab = Object.hasOwn(COMMANDS, asked) ? COMMANDS[asked] : undefined;
    // Anything else, "make_offer" for one, is let pass without a change.
    if (asked === "back") goBack?.();
    else if (tab) selectTab(tab);
  });

  // A record goes before loading and error, so a reload or a failed one doesn't take an open
  // dossier, or what is being typed in it, off the page.
  if (given) {
    const record = asRecord(given);
    return (
      <OpenDossier
        {...props}
        // What is typed for one property must not end up in another.
        key={dossierRef(record)}
        given={record}
        tab={activeTab ?? chosen}
        onSelectTab={selectTab}
        onBack={goBack}
      />
    );
  }
  if (!loading && !error) return null;
  return (
    <div className={styles.dossier}>
      {goBack ? (
        <div className={styles.bar}>
          <WordButton onClick={goBack}>{props.backLabel ?? "← Back"}</WordButton>
        </div>
      ) : null}
      {loading ? (
        <ListingBlock heading="PROPERTY DOSSIER">
          <p className={styles.notice}>Loading property records and institutional intelligence...</p>
        </ListingBlock>
      ) : (
        <ListingBlock heading="RETRIEVAL ERROR">
          <ErrorStrip onRetry={onRetry}>{error}</ErrorStrip>
        </ListingBlock>
      )}
    </div>
  );
}

interface OpenDossierProps extends Omit<PropertyDossierShellProps, "property" | "data"> {
  given: ReplyRecord;
  /**
   * What was asked for; it may not exist for this property, and is checked against the tabs before
   * use.
   */
  tab: string;
  onSelectTab: (tab: string) => void;
}

/** A host may put the same record together anew whenever it draws itself. */
const isSameRecord = (one: ReplyRecord, other: ReplyRecord) =>
  one === other || [one, other].every((each) => Object.keys(each).every((name) => one[name] === other[name]));

/** The open record: the host's, with what was saved here since. */
function useOpenRecord(given: ReplyRecord) {
  // The host's record is kept beside the changed one, so that a new one can be compared with what
  // the host gave last and not with what was saved here.
  const [open, setOpen] = useState({ given, record: given });
  // Setting state while drawing makes React draw again at once, before the old record reaches the
  // page. The comparison is one level deep: a plain copy keeps saved changes, while a new beds
  // value, or a nested list built anew, drops them for the host's version.
  if (!isSameRecord(open.given, given)) setOpen({ given, record: given });
  // Works from the newest record, not the one at the time of the call, so two saves that end close
  // together don't undo each other.
  const change = (next: (record: ReplyRecord) => ReplyRecord) =>
    setOpen((now) => ({ ...now, record: next(now.record) }));
  return [open.record, change] as const;
}

function OpenDossier({ given, tab: wanted, onSelectTab, audience = "broker", docApi, ...props }: OpenDossierProps) {
  const { isPrivate = false, hidesRepresentation = false } = props;
  const [record, change] = useOpenRecord(given);
  const [unit, setUnit] = useState<AreaUnit>("sqft");
  // The node id of the document being viewed; "" means the viewer is closed.
  const [viewed, setViewed] = useState("");
  const [sharing, setSharing] = useState(false);
  // What may be seen or edited goes by this normalized seat. Saving, the evidence and sharing are
  // handed the audience as the host gave it.
  const seat = normalizeInventoryAudience(audience);
  const ref = shownRef(record);
  const title = dossierTitle(record);
  // Held here and not in the notes tab, which leaves the page when another tab is opened and would
  // take the draft with it.
  const notes = useListingNotes(dossierRef(record), title);
  // Spaces alone don't count as a draft.
  useHoldsWords(notes.draft.trim() !== "");
  const hydrating = Boolean(props.detailHydrating);
  const vaultMedia = vaultMediaOf(record);
  const derivativeMedia = derivativeMediaOf(record);
  const documents = asList(record.documents).map(asRecord);
  // The number of documents goes on the tab only when it is final. While they are loading, or some
  // couldn't be read, the label goes without, as a count would be too low.
  const isComplete = !hydrating && !props.onReadDocuments;
  // Without a reference nothing would be sent, and yet it would read as saved.
  const canEdit = (props.canEdit || mayEdit(record, seat)) && Boolean(dossierRef(record) || props.onSaveSpec);

  // The context is a new object on every draw, and as a dependency would set off the effect each
  // time. Its text is equal whenever its content is, so the page hears of real changes only.
  const context = JSON.stringify(dossierContext(record, seat));
  useEffect(() => {
    syncActivePropertyContext(JSON.parse(context));
    // Runs before the next context is told as well as on closing, so listeners get null between
    // two properties.
    return () => syncActivePropertyContext(null);
  }, [context]);

  // Given to the overview as its onSave. When saving fails, the await throws: the lines after it
  // don't run, and the failure goes on to whoever called.
  const save = async (fieldKey: string, value: unknown) => {
    const { onSaveSpec } = props;
    await saveDossierField({ record, audience, onSaveSpec, change }, fieldKey, value);
    // Its other name is read first, and would go on telling what was there before.
    if (fieldKey === "tenancy" && !onSaveSpec) change((open) => ({ ...open, tenancy_status: undefined }));
  };
  // A host's handler comes first. It is called with the id alone when there is no document, not
  // with an undefined second argument.
  const openDocument = (id: string, document?: ReplyRecord) => {
    if (!props.onOpenDocument) setViewed(id);
    else if (document) props.onOpenDocument(id, document);
    else props.onOpenDocument(id);
  };

  const intel = intelOf(record);
  // A private property gets the evidence only if some came with the record or the host put its own
  // in place; otherwise both the tab and the panel under the overview are left out.
  const hasEvidence = !isPrivate || Boolean(intel || props.intelligenceSlot);
  // Used in two places, below the overview and in its own tab. A refreshed result is written to
  // the open record and not kept in one panel, so both show it. A private property passes no
  // reference, as there is no listing to refresh.
  const intelligence = props.intelligenceSlot ?? (
    <DossierIntelligencePanel
      intel={intel}
      loading={Boolean(record.intelLoading)}
      listingRef={isPrivate ? undefined : dossierRef(record)}
      audience={audience}
      areaUnit={unit}
      onIntelRefreshed={(intel) => change((open) => ({ ...open, institutional_intel: intel }))}
    />
  );
  // Ids become strings here, so a numeric one matches the selected tab.
  const extra = (props.extraTabs ?? []).map((each) => ({ ...each, id: String(each.id) }));
  const tabs = [
    ...DOSSIER_TABS.filter(({ id }) => hasEvidence || id !== "intelligence").map(({ id, label }) => ({
      id: id as string,
      label: id === "documents" ? counted(label, isComplete ? documents.length : undefined) : label,
    })),
    ...extra.map(({ id, label, badge }) => ({ id, label: (badge ?? "") === "" ? label : `${label} · ${badge}` })),
  ];
  // A host's own tab may be there for one property and not for the next.
  const tab = tabs.some(({ id }) => id === wanted) ? wanted : "overview";
  // Undefined while one of the dossier's own tabs is open.
  const own = extra.find(({ id }) => id === tab);
  // Floor plans alone don't count: a property with nothing else still gets the notice that it has
  // no photographs.
  const hasPhotos = [...vaultMedia, ...derivativeMedia].some(({ role }) => role === "photo");
  return (
    <article
      className={styles.dossier}
      aria-label={title}
      data-testid={props.dataTestId ?? "property-dossier-shell"}
      data-dossier-ref={ref}
    >
      <div className={styles.bar}>
        {props.onBack ? <WordButton onClick={props.onBack}>{props.backLabel ?? "← Back"}</WordButton> : null}
        <InventoryChip tone="gold">{ref}</InventoryChip>
        <div className={styles.tools}>
          <span>
            <WordButton aria-pressed={unit === "sqft"} onClick={() => setUnit("sqft")}>
              SQ.FT
            </WordButton>
            <WordButton aria-pressed={unit === "sqm"} onClick={() => setUnit("sqm")}>
              M²
            </WordButton>
          </span>
          {dossierRef(record) && !isPrivate ? <WordButton onClick={() => setSharing(true)}>Share</WordButton> : null}
          {props.headerActionsSlot}
        </div>
      </div>
      <header className={styles.head}>
        <PropertyHeroThumb
          nodeId={firstId(record, "hero_media_node_id") || vaultMedia[0]?.id}
          mediaUrl={firstText(record, "hero_media_url") || derivativeMedia[0]?.url_path}
          docApi={docApi}
          propertyType={firstText(record, "unit_type", "property_type")}
          community={firstText(record, "community")}
          alt={title}
        />
        <div className={styles.name}>
          <h2>{title}</h2>
          <InventoryBadges
            item={record}
            audience={seat}
            saved={props.saved}
            maxGroups={6}
            showPublication={hidesRepresentation ? false : undefined}
          />
        </div>
        <div className={styles.terms}>
          <PriceColumn record={record} unit={unit} />
          {isPrivate ? null : <AvailabilityColumn record={record} />}
        </div>
      </header>
      <Tabs label="Property dossier sections" tabs={tabs} selected={tab} onSelect={onSelectTab}>
        <div className={styles.parts}>
          {/* What is being typed there is there again when the member comes back to it. */}
          {tab === "overview" || canEdit ? (
            <Activity mode={tab === "overview" ? "visible" : "hidden"}>
              {hasPhotos || hydrating ? null : <p className={styles.notice}>{NO_PHOTOS}</p>}
              <OverviewTab
                record={record}
                unit={unit}
                canEdit={canEdit}
                onSave={save}
                hidesMap={isPrivate && !surroundingsOf(record).subjectPoint}
                sourceText={seat === "house" ? asText(record.raw_source_description) : ""}
                provenance={
                  hidesRepresentation ? null : (
                    <DossierProvenanceCard
                      record={record}
                      audience={seat}
                      onOpenClient={props.onOpenClient}
                      onOpenAgent={props.onOpenAgent}
                    />
                  )
                }
              >
                {props.overviewExtraSlot}
                {hasEvidence ? intelligence : null}
              </OverviewTab>
            </Activity>
          ) : null}
          {tab === "media" ? (
            <MediaTab
              vaultMedia={vaultMedia}
              derivativeMedia={derivativeMedia}
              prefersVault={seat === "house"}
              hydrating={hydrating}
              docApi={docApi}
              onOpen={openDocument}
            />
          ) : null}
          {tab === "documents" ? (
            <DocumentsTab
              documents={documents}
              hydrating={hydrating}
              onReadAgain={props.onReadDocuments}
              onOpen={props.onOpenDocument || docApi ? openDocument : undefined}
            />
          ) : null}
          {tab === "intelligence" ? intelligence : null}
          {tab === "notes" ? (
            <>
              {props.notesActionsSlot}
              <NotesTab record={record} own={notes} />
            </>
          ) : null}
          {own ? (own.render?.(record) ?? own.content) : null}
        </div>
      </Tabs>
      {viewed && docApi ? (
        <LazyPart dialog={{ label: "Document", onClose: () => setViewed("") }}>
          <DocumentViewer nodeId={viewed} api={docApi} context={{ label: title }} onClose={() => setViewed("")} />
        </LazyPart>
      ) : null}
      {sharing ? (
        <LazyPart dialog={{ label: `Share ${title}`, onClose: () => setSharing(false) }}>
          <UniversalShareModal
            item={{ kind: "property", id: ref, title, subtitle: firstText(record, "community") }}
            seat={audience}
            onClose={() => setSharing(false)}
          />
        </LazyPart>
      ) : null}
    </article>
  );
}

/**
 * Shows the price and one rate by area, preferring the chosen unit.
 */
function PriceColumn({ record, unit }: { record: ReplyRecord; unit: AreaUnit }) {
  const price = firstPresent(record, "price", "asking_price");
  const feet = firstPresent(record, "size_sqft", "sqft", "bua_sqft");
  const metres = firstPresent(record, "size_sqm", "sqm", "area_sqm");
  // By the foot first, by the metre second. For 8,000,000 and 4,000 sq.ft these are "AED 2,000 /
  // sqft" and "AED 21,528 / m²"; feet alone are enough for both.
  const rates = [formatPsfPrice(price, feet, metres), formatPerSqmPrice(price, feet, metres)];
  // Turned round rather than cut down to one: the first rate that isn't empty is shown, so if the
  // chosen unit gives none, the other stands in.
  if (unit === "sqm") rates.reverse();
  return (
    <div className={styles.price}>
      <SpacedLabel>{firstText(record, "price_label") || "ASKING PRICE"}</SpacedLabel>
      <strong>{formatAedPrice(price)}</strong>
      <small>{rates.find(Boolean)}</small>
    </div>
  );
}

/**
 * Left out by the caller for a private property, which isn't on offer.
 */
function AvailabilityColumn({ record }: { record: ReplyRecord }) {
  const standing = availabilityLabel(record);
  // Only these two exact words are green. Otherwise a standing that contains RESERV or OFFER, such
  // as "RESERVED", is amber, and the rest are dim.
  const isFree = standing === "ACTIVE" || standing === "LIVE";
  return (
    <div className={styles.standing}>
      <SpacedLabel>AVAILABILITY</SpacedLabel>
      <InventoryChip tone={isFree ? "green" : /RESERV|OFFER/.test(standing) ? "amber" : "dim"}>
        {standing}
      </InventoryChip>
    </div>
  );
}
