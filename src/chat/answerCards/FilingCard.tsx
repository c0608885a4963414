import { Fragment } from "react";
import { isHouseRole } from "../../session/houseRoles";
import { Card } from "../../ui/panels/Card";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { SignGlyph } from "../../ui/primitives/SignGlyph";
import { filingLines, filingOutcome, unnamedMembers } from "../../vault/filing/filingReport";
import type { FiledArchive, FiledItem, FiledPage, FilingResult } from "../../vault/filing/turnFiling";
import styles from "./FilingCard.module.css";

/** What was filed from a member's message, with what a sale through the House would start from. */
export interface FilingCardRecord extends Pick<FilingResult, "filed" | "visibility"> {
  docs?: FilingResult["docs"];
  prefill?: FilingResult["prefill"];
  deed_node_id?: string | null;
  folder_id?: string | null;
  media_vault_ids?: string[];
  all_vault_ids?: string[];
  /** Selling through the House is offered. */
  sell?: boolean;
}

declare module "../memory/chatMessage" {
  interface ChatMessageCards {
    filing: FilingCardRecord;
  }
}

interface FilingCardProps {
  card: FilingCardRecord | null | undefined;
  /** Receives the folder to open, or null for the vault itself. */
  onVault?: (folder: FiledArchive | null) => void;
  onSell?: () => void;
  /** Offered to the House's own people. */
  onCreateListing?: (pack: FiledArchive) => void;
  viewerRole?: string;
}

const isFiledArchive = (item: FiledItem): item is FiledArchive =>
  item.ok && (item.kind === "folder" || item.kind === "zip");
const isReadPage = (item: FiledItem): item is FiledPage =>
  item.ok && item.kind === "link" && Object.keys(item.fields).length > 0;

/** The receipt of what a message put into the vault. */
export function FilingCard({ card, onVault, onSell, onCreateListing, viewerRole }: FilingCardProps) {
  if (!card) return null;
  const { total, ok, failed } = filingOutcome(card);
  const folders = card.filed.filter(isFiledArchive);
  const unnamed = folders.flatMap(unnamedMembers);
  const pack = folders.find(({ property_pack }) => property_pack?.is_property_related);
  const page = card.filed.find(isReadPage);
  const listing = pack && onCreateListing && isHouseRole(viewerRole) ? () => onCreateListing(pack) : null;
  const filed = ok < total ? "Filed to your Vault — with exceptions" : "Filed to your Vault";
  const unfiled = failed === total ? "Not filed" : "Filing receipt";

  return (
    <Card
      title={ok ? filed : unfiled}
      tone={ok ? "green" : "red"}
      state={pack ? "PROPERTY PACK" : null}
      stateTone="gold"
      edge={pack ? "gold" : undefined}
      aria-label="Filing receipt"
    >
      <ul className={styles.lines}>
        {filingLines(card).map((line, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two lines may read the same
          <li key={index} className={line.startsWith("Not filed") ? styles.failed : undefined}>
            {line}
          </li>
        ))}
      </ul>
      {unnamed.length ? (
        <details className={styles.unnamed}>
          <summary>Everything that isn't filed</summary>
          <ul>
            {unnamed.map((path, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: two folders may hold the same name
              <li key={index}>{path}</li>
            ))}
          </ul>
        </details>
      ) : null}
      {ok && card.visibility ? (
        <p>{card.visibility === "private" ? "Only you" : "You and your firm"} can see this in the Vault.</p>
      ) : null}
      {folders.length ? (
        <div className={styles.row}>
          {folders.map((folder, index) => (
            <button
              // biome-ignore lint/suspicious/noArrayIndexKey: the same folder may have been sent twice
              key={index}
              type="button"
              className={styles.folder}
              disabled={!onVault}
              onClick={() => onVault?.(folder)}
            >
              <SignGlyph sign={folder.kind === "folder" ? "folder" : "parcel"} /> {folder.name}
              {folder.folder_id && onVault ? " · OPEN IN VAULT" : null}
            </button>
          ))}
        </div>
      ) : null}
      {page ? (
        <dl className={styles.facts}>
          {Object.entries(page.fields).map(([name, value]) => (
            <Fragment key={name}>
              <dt>
                {name.replaceAll("_", " ")}
                {page.uncertain.includes(name) ? " ?" : null}
              </dt>
              <dd>{String(value ?? "")}</dd>
            </Fragment>
          ))}
        </dl>
      ) : null}
      <footer className={styles.row}>
        {onVault ? (
          <PortalButton small onClick={() => onVault(pack ?? folders[0] ?? null)}>
            Open the Vault
          </PortalButton>
        ) : null}
        {listing ? (
          <PortalButton small primary onClick={listing}>
            Create Live Listing <SignGlyph sign="arrowRight" size={10} />
          </PortalButton>
        ) : null}
        {onSell && ok ? (
          <PortalButton small primary={!listing} onClick={onSell}>
            Sell through the House
          </PortalButton>
        ) : null}
      </footer>
    </Card>
  );
}
