/*
 * Shows one attached paper as a list item and passes on what the user does with it. The row keeps
 * no state of its own: category, status and error come from the item, and a choice becomes visible
 * only once the owner passes a changed item back.
 */
import { SelectField } from "../../ui/fields/Field";
import { formatFileSize } from "../../ui/formats/fileSize";
import { InventoryChip } from "../../ui/primitives/InventoryChip";
import { SignGlyph } from "../../ui/primitives/SignGlyph";
import { SignButton, WordButton } from "../../ui/primitives/WordButton";
import { classNames } from "../../ui/styles/classNames";
import { isPictureName } from "../../vault/fileNames";
import { LAND_EVIDENCE_CATEGORIES, type LandEvidenceFile } from "./landEvidence";
import styles from "./landIntake.module.css";

/**
 * The empty value stands for a paper not yet sorted, which also goes without the sorted style.
 */
const CATEGORIES = [
  { value: "", label: "— Select Category * —" },
  ...LAND_EVIDENCE_CATEGORIES.map(({ key, label }) => ({ value: key, label })),
];
/**
 * Any other status gets a gold chip; what went wrong is told by the item's error text instead.
 */
const ARRIVED = ["Ready", "Archive Extracted"];

interface EvidenceRowProps {
  item: LandEvidenceFile;
  /**
   * Gets the category's key, or an empty text when the choice is taken back.
   */
  onCategory: (category: string) => void;
  onPreview: () => void;
  onRemove: () => void;
}

/** One paper of a plot: what it proves, and whether it has arrived. */
export function EvidenceRow({ item, onCategory, onPreview, onRemove }: EvidenceRowProps) {
  // A preview needs either a previewUrl or a local file whose name is that of a picture.
  const { name, size, category, status, error, file, isZip, isVault, previewUrl } = item;
  return (
    <li className={classNames(styles.paper, category && styles.sorted)}>
      <SignGlyph sign={isZip ? "parcel" : "paper"} />
      <span className={styles.name} title={name}>
        {name}
      </span>
      <small>
        {formatFileSize(size, 1)} {isVault ? "· Vault Document" : null}
      </small>
      <SelectField
        label={`What ${name} is`}
        labelHidden
        options={CATEGORIES}
        value={category}
        onChange={({ target }) => onCategory(target.value)}
      />
      <InventoryChip tone={ARRIVED.includes(status) ? "green" : "gold"}>{status}</InventoryChip>
      {previewUrl || (file && isPictureName(name)) ? (
        <WordButton sign="picture" onClick={onPreview}>
          Preview
        </WordButton>
      ) : null}
      <SignButton sign="close" label={`Remove ${name}`} onClick={onRemove} />
      {error ? <p className={styles.fault}>{error}</p> : null}
    </li>
  );
}
