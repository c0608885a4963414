/*
 * Shows one link import at whichever stage its host reports, and hands the person's decisions back
 * through callbacks; it sends no request itself. ImportCard picks a single view, in the order
 * refused capability, card, progress, busy, error, result. A card goes to ReadCard, which holds
 * the answers and leads either to an import or to filing in the vault. Answers last as long as one
 * lane and url, while the vault's name and purpose are held further up and outlive a change of
 * page.
 */
import { useState } from "react";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { TextField } from "../../ui/fields/Field";
import { FilesButton } from "../../ui/fields/FilesButton";
import { useEntry } from "../../ui/fields/useEntry";
import { ImportingListingIndicator } from "../../ui/primitives/ImportingListingIndicator";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { ImportReceipt } from "../receipts/ImportReceipt";
import { filesOf, type UploadProgress } from "../receipts/uploadReceipt";
import { ImportBlock, ImportFoundFields, ImportQuestion, ImportStateNotice } from "./ImportCardParts";
import { canCommitImport, partnerOwnListingsDefault, unansweredBlocking } from "./importAnswers";
import { IMPORT_TERMS_COPY, type ImportAnswers, type ImportProbe, type ImportReadCard } from "./importConsole";
import styles from "./linkImport.module.css";

interface VaultWish {
  fileName: string;
  purpose: string;
  answers: ImportAnswers;
}

/**
 * Everything is optional: the props that are set decide which view appears, and a missing callback
 * mostly takes its button away.
 */
interface ImportCardProps {
  /** Whether the seat may import, once known. */
  capability?: ImportProbe | null;
  card?: ImportReadCard | null;
  /** Its host has asked the House for something. */
  busy?: boolean;
  /**
   * With a card it is shown as an alert beneath it; without one it becomes a notice of its own.
   */
  error?: string;
  result?: string;
  /** An import that is under way or the receipt of its one upload, and why its state can't be read. */
  progress?: (UploadProgress & ReplyRecord) | null;
  /**
   * Reaches the receipt only, so it is seen only while progress is set and no card is.
   */
  progressError?: string;
  onRetryStatus?: () => void;
  /**
   * Also serves as the retry for a failed read when onRetryRead is missing.
   */
  onRetryProbe?: () => void;
  onRetryRead?: () => void;
  onCommit?: (answers: ImportAnswers) => void;
  /**
   * An empty string comes from the notice of a seat that may not import, where no name or purpose
   * has been asked for. A full wish comes from the vault form, so a host has to tell the two
   * apart.
   */
  onFileToVault?: (wish: VaultWish | "") => void;
  onDismiss?: () => void;
  onSelectManualPhotos?: (photos: File[]) => void;
}

/** What a page is to be called in the vault, and what it is for. Another page leaves it as typed. */
const NOT_FILED = { fileName: "", purpose: "" };
/**
 * Derived from the hook, so the inner components follow whatever useEntry returns for these two
 * fields.
 */
type Filing = ReturnType<typeof useEntry<typeof NOT_FILED>>;

/**
 * PDF and ZIP are admitted too, so a chosen file need not be an image.
 */
const PHOTOGRAPHS = "image/*,.jpg,.jpeg,.png,.webp,.heic,.heif,.avif,.pdf,.zip";
const NO_PHOTOS = "Photos could not be extracted. Please upload the property photographs manually.";

const PhotoPicker = ({ onSelect }: { onSelect: (photos: File[]) => void }) => (
  <div>
    <FilesButton accept={PHOTOGRAPHS} onFiles={onSelect}>
      UPLOAD PROPERTY PHOTOGRAPHS
    </FilesButton>
  </div>
);

/** A link to a home elsewhere, on its way into the House's inventory: what was read, what is asked, what becomes of it. */
export function ImportCard({ capability, card, ...host }: ImportCardProps) {
  // These are read here but also stay in host, so the spread below still carries them to ReadCard.
  const { busy = false, error, result, progress } = host;
  // Kept here, above the keyed ReadCard, so that a remount for another page doesn't clear it. It
  // must also stay ahead of the early returns, since hooks have to run in the same order on every
  // render.
  const filing = useEntry(NOT_FILED);
  // A capability that is null or undefined doesn't block anything. One that is known and not
  // enabled hides even a card that has been read.
  if (capability && !capability.enabled) {
    return (
      <ImportStateNotice
        state={capability.state}
        message={capability.message}
        onRetry={host.onRetryProbe}
        onFileToVault={host.onFileToVault}
      />
    );
  }
  // What was answered belongs to one page and one lane.
  if (card) return <ReadCard key={`${card.lane} ${card.url}`} card={card} filing={filing} {...host} />;
  // Reached only without a card. The receipt is filled in only if filesOf finds files in the
  // progress; otherwise the progress goes along on its own.
  if (progress) {
    return (
      <ImportReceipt
        receipt={filesOf(progress) && progress}
        progress={progress}
        error={host.progressError}
        onRetry={host.onRetryStatus}
      />
    );
  }
  // This is a read with no card yet. Once there is a card, busy disables its controls instead of
  // replacing it.
  if (busy) {
    return (
      <ImportBlock heading="READING THE PAGE">
        <ImportingListingIndicator detail="NOTHING HAS BEEN WRITTEN — THE HOUSE IS READING THE LINK" />
      </ImportBlock>
    );
  }
  // The terms case is recognised by its exact text, the one postImportConsole throws on a 428. An
  // error in other words is shown as an outage.
  if (error) {
    return (
      <ImportStateNotice
        state={error === IMPORT_TERMS_COPY ? "terms_required" : "outage"}
        message={error}
        onRetry={host.onRetryRead ?? host.onRetryProbe}
      />
    );
  }
  return result ? (
    <ImportBlock heading="LINK IMPORT">
      <p className={styles.gold}>{result}</p>
    </ImportBlock>
  ) : null;
}

/**
 * The card becomes required here, and capability is dropped because ImportCard has dealt with it
 * already.
 */
interface ReadCardProps extends Omit<ImportCardProps, "card" | "capability"> {
  card: ImportReadCard;
  filing: Filing;
}

/** How the last thing ended that was done with a card. */
const Ended = ({ error, result }: Pick<ImportCardProps, "error" | "result">) => (
  <>
    {error ? (
      <p role="alert" className={styles.amber}>
        {error}
      </p>
    ) : null}
    {result ? (
      <p role="status" className={styles.gold}>
        {result}
      </p>
    ) : null}
  </>
);

/**
 * Lays out one card: an unreadable page ends early with a notice, an inventory page gets findings
 * and an import button, and the remaining offers get the vault form.
 */
function ReadCard({ card, filing, ...host }: ReadCardProps) {
  const { busy = false, onSelectManualPhotos } = host;
  const { offer, offer_why, url, rungs_used, questions, policy_refusal } = card;
  // The default is worked out on mount only. If the same lane and url are read again, the key is
  // unchanged and the answers given so far stay.
  const [answers, setAnswers] = useState(() => partnerOwnListingsDefault(card));
  if (offer === "unreadable") {
    // Photographs are asked for only if the host takes them, no policy refused the page and the
    // page wasn't missing. "It answered 404." matches the pattern, so that card shows its reason
    // without a picker.
    const takesPhotos = onSelectManualPhotos && !policy_refusal && !/answered 404/i.test(offer_why);
    return (
      <ImportBlock warns heading="THE PAGE DID NOT ANSWER">
        <p>{offer_why}</p>
        {takesPhotos ? (
          <>
            <p className={styles.amber}>{NO_PHOTOS}</p>
            <PhotoPicker onSelect={onSelectManualPhotos} />
          </>
        ) : null}
        <Ended {...host} />
      </ImportBlock>
    );
  }
  const isInventory = offer === "inventory";
  // An offer that is neither "inventory" nor "ask_destination", such as "other", falls through to
  // the last heading.
  const heading = isInventory
    ? "WHAT THE HOUSE FOUND ON THIS PAGE"
    : offer === "ask_destination"
      ? "CORPORATE — THIS EXTRACTION HAS NO INVENTORY TARGET"
      : "THIS PAGE IS NOT INVENTORY";
  // The vault form asks for the purpose in a field of its own, so outside inventory this question
  // would be put twice.
  const asked = questions.filter(({ id }) => isInventory || id !== "vault_purpose");
  return (
    <ImportBlock heading={heading}>
      <p className={styles.note}>{url.slice(0, 160)}</p>
      <p>
        {offer_why}
        {rungs_used.length > 0 ? ` · READ BY ${rungs_used.join(", ").toUpperCase()}` : ""}
      </p>
      <p className={styles.gold}>NOTHING HAS BEEN WRITTEN — THIS IS A READ OF THE PAGE</p>
      {isInventory ? <Findings card={card} onSelectManualPhotos={onSelectManualPhotos} /> : null}
      {asked.map((question) => (
        <ImportQuestion
          key={question.id}
          q={question}
          value={answers[question.id]}
          disabled={busy}
          onChange={(id, answer) => setAnswers((now) => ({ ...now, [id]: answer }))}
        />
      ))}
      {isInventory ? (
        <Commit card={card} answers={answers} {...host} />
      ) : (
        <VaultForm filing={filing} answers={answers} busy={busy} onFileToVault={host.onFileToVault} />
      )}
      <Ended {...host} />
    </ImportBlock>
  );
}

/**
 * Sums up what the read found, for inventory offers. With no images it asks for them by hand, and
 * that takes precedence over the partner's note about media that come with the link.
 */
function Findings({ card, onSelectManualPhotos }: Pick<ReadCardProps, "card" | "onSelectManualPhotos">) {
  const { images, same_origin_links, lands_in, jurisdiction, jurisdiction_conflict, ownership, walled } = card;
  // Only the id counts here, whereas the default answer also needs "yes" among the choices.
  const asksOwn = card.lane === "partner" && card.questions.some(({ id }) => id === "own_listings");
  return (
    <>
      <ImportFoundFields card={card} />
      <p className={styles.note}>
        {images} IMAGE(S) · {same_origin_links} SAME-ORIGIN LINK(S)
        {lands_in ? ` · LANDS IN ${lands_in.toUpperCase()}` : ""}
      </p>
      <p className={styles.note}>
        JURISDICTION: {jurisdiction || "UNCONFIRMED — A LISTING CANNOT BE PUBLISHED UNTIL IT IS KNOWN"}
        {jurisdiction_conflict ? ` · ${jurisdiction_conflict}` : ""}
      </p>
      {ownership.state ? (
        <p className={styles.note}>
          OWNERSHIP: {ownership.state.replaceAll("_", " ").toUpperCase()}
          {ownership.pointer ? ` · ${ownership.pointer.slice(0, 90)}` : ""}
        </p>
      ) : null}
      {images === 0 ? (
        <>
          <p className={styles.amber}>
            {NO_PHOTOS}
            {walled ? ` (${walled}) — extracted property details are preserved above.` : ""}
          </p>
          {onSelectManualPhotos ? <PhotoPicker onSelect={onSelectManualPhotos} /> : null}
        </>
      ) : asksOwn ? (
        <p className={styles.gold}>
          Source images and floor plans import automatically with the link. Select NO below only to exclude source
          media.
        </p>
      ) : null}
    </>
  );
}

interface CommitProps extends Pick<ReadCardProps, "card" | "busy" | "onCommit" | "onDismiss"> {
  answers: ImportAnswers;
}

/**
 * Offers the import itself. The notice about required questions and the disabled button rest on
 * the same unansweredBlocking check, so they change together.
 */
function Commit({ card, answers, busy = false, onCommit, onDismiss }: CommitProps) {
  // Outside the partner lane the answer is ignored for the wording, though it still goes to
  // onCommit with the others.
  const own = card.lane === "partner" ? answers.own_listings : undefined;
  const isAttested = own === "yes";
  // The lane is looked at first. A partner at "yes" gets the CONFIRM label along with the
  // statement it confirms; after a click on NO the same button reads IMPORT INTO OUR INVENTORY.
  const label =
    card.lane === "house"
      ? "PROPOSE THIS IMPORT FOR APPROVAL"
      : isAttested
        ? "CONFIRM AND IMPORT INTO OUR INVENTORY"
        : "IMPORT INTO OUR INVENTORY";
  return (
    <>
      {isAttested ? (
        <p className={styles.gold}>
          By confirming this import: I confirm our organisation is authorized to list this property and import its
          media.
        </p>
      ) : own === "no" ? (
        <p className={styles.amber}>Source media will be excluded from this import because NO is selected.</p>
      ) : null}
      {unansweredBlocking(card, answers).length > 0 ? (
        <p className={styles.amber}>
          ANSWER THE REQUIRED QUESTION(S) ABOVE BEFORE THE HOUSE TAKES THIS IN — AN UNCONFIRMED JURISDICTION BLOCKS
          PUBLICATION
        </p>
      ) : null}
      <div className={styles.ways}>
        <PortalButton primary disabled={busy || !canCommitImport(card, answers)} onClick={() => onCommit?.(answers)}>
          {label}
        </PortalButton>
        {onDismiss ? <PortalButton onClick={onDismiss}>NOT THIS</PortalButton> : null}
      </div>
      {busy ? <ImportingListingIndicator detail="Downloading property media & saving listing to inventory" /> : null}
    </>
  );
}

interface VaultFormProps extends Pick<ReadCardProps, "filing" | "onFileToVault"> {
  answers: ImportAnswers;
  busy: boolean;
}

/**
 * Both fields need more than blanks before the button works, but trimming is for that check only:
 * " Brochure " is handed on with its spaces. The answers given on the card travel with them.
 */
function VaultForm({ filing: { entry, field }, answers, busy, onFileToVault }: VaultFormProps) {
  return (
    <>
      <TextField label="FILE NAME" {...field("fileName")} />
      <TextField label="WHAT IT IS FOR — THIS BECOMES THE DOCUMENT'S TYPE" {...field("purpose")} />
      <div className={styles.ways}>
        <PortalButton
          primary
          disabled={busy || !entry.fileName.trim() || !entry.purpose.trim()}
          onClick={() => onFileToVault?.({ ...entry, answers })}
        >
          FILE TO THE VAULT
        </PortalButton>
      </div>
    </>
  );
}
