/*
 * Draws one property as a list item with picture, texts, badges, price and buttons. The outer
 * component owns the frame and decides when its content is drawn; the inner one reads the record,
 * where the same fact may stand under several names, and wires the buttons to the owner's
 * callbacks. Whether an agent is shown is settled from the audience before anything is rendered.
 * Without onSelect the same content stands in a plain container and its details button is
 * disabled.
 */
import { type MouseEvent, type ReactNode, type SyntheticEvent, useRef } from "react";
import { asList, asRecord, firstId, firstText, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { formatPsfPrice } from "../../ui/formats/areaPrices";
import { formatAedPrice } from "../../ui/formats/propertyText";
import { Openable } from "../../ui/lists/Openable";
import { useDrawnInTime } from "../../ui/lists/useDrawnInTime";
import { FactLine } from "../../ui/primitives/FactLine";
import { InventoryChip } from "../../ui/primitives/InventoryChip";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { WordButton } from "../../ui/primitives/WordButton";
import { classNames } from "../../ui/styles/classNames";
import type { DocApi } from "../../vault/documents/documentsClient";
import { PropertyHeroThumb } from "../../vault/media/PropertyHeroThumb";
import { InventoryBadges } from "../badges/InventoryBadges";
import { normalizeInventoryAudience } from "../provenance/inventoryAudience";
import { resolveProvenance } from "../provenance/inventoryProvenance";
import styles from "./InventoryListRow.module.css";
import { inventoryRowTexts, inventorySize } from "./inventoryItem";

/**
 * The inputs that are the same for a whole book: the shell takes them among its own props and
 * passes them on to each standard row.
 */
export interface InventoryRowInputs {
  /** The member's seat. */
  audience?: string;
  docApi?: DocApi;
  /**
   * Called only for an agent who has both a name and an account id; with a name alone the agent
   * appears as a chip that can't be pressed.
   */
  onSelectAgent?: (accountId: string, agent: ReplyRecord, press: MouseEvent<HTMLElement>) => void;
  showAssignedAgent?: boolean;
  inspectLabel?: string;
}

interface InventoryListRowProps extends InventoryRowInputs {
  item: ReplyRecord;
  /** Otherwise it waits until it comes into sight, or nothing else is to be done: for long lists. */
  drawnAtOnce?: boolean;
  selected?: boolean;
  saved?: boolean;
  compared?: boolean;
  /** Without it the property can't be opened now. */
  onSelect?: (item: ReplyRecord, event: SyntheticEvent) => void;
  /**
   * Without this callback the save button isn't drawn at all, and the compare button follows the
   * same rule with its own.
   */
  onToggleSave?: (item: ReplyRecord) => void;
  onToggleCompare?: (item: ReplyRecord) => void;
  /** Whether clients and investors read that the House markets it. */
  showPublication?: boolean;
  extraMetaSlot?: ReactNode;
}

/** Who looks after a property, for those who may know. */
function agentOf(item: ReplyRecord, seat: string, shows: boolean | undefined): ReplyRecord | null {
  const audience = normalizeInventoryAudience(seat);
  // For the house, undefined still shows the agent; only an explicit false hides it.
  if (audience === "house") return shows === false ? null : asRecord(resolveProvenance(item).assigned_agent);
  // Clients and investors get no agent even when shows is true. The remaining seats need it set,
  // so undefined, which shows the agent to the house, hides it here.
  if (audience === "client" || audience === "investor" || !shows) return null;
  // A complete agent record wins over the loose agent fields read below.
  if (isRecord(item.assigned_agent)) return item.assigned_agent;
  // The loose fields are gathered into the shape of an agent record, with the id under account_id
  // because the row reads it by that name. Without agent_name there is no agent, even if an id was
  // found.
  const account_id = firstId(item, "agent_id", "agent_account_id");
  return item.agent_name ? { account_id, name: item.agent_name, ref: item.agent_ref } : null;
}

/** A property as a line of a book. */
export function InventoryListRow({ drawnAtOnce = true, selected, ...row }: InventoryListRowProps) {
  // The list item is rendered even while its content waits, because useDrawnInTime is given this
  // element to judge by. With drawnAtOnce false, a row may therefore have no text or buttons yet.
  const frame = useRef<HTMLLIElement>(null);
  const isDrawn = useDrawnInTime(frame, drawnAtOnce);
  return (
    <li ref={frame} className={classNames(styles.item, selected && styles.selected)} data-selected={selected}>
      {isDrawn ? <RowContent {...row} /> : null}
    </li>
  );
}

/**
 * Being a component of its own, it does none of the reading below for a row that isn't drawn yet.
 */
function RowContent({ item, ...props }: Omit<InventoryListRowProps, "drawnAtOnce" | "selected">) {
  const { audience = "broker", inspectLabel = "View Details", saved = false, compared = false } = props;
  const { onSelect, onToggleSave, onToggleCompare, onSelectAgent } = props;
  const { title, meta } = inventoryRowTexts(item);
  // A price of 0 is kept, as only null or undefined moves on to asking_price. The size works
  // differently: inventorySize passes over 0 to the next field.
  const price = item.price ?? item.asking_price;
  // Only the first entry is used, and only for its id when the record names no picture node
  // itself.
  const [medium] = asList(item.media);
  // Laid over a copy of the record as "address" below, where it is the last name tried for the
  // picture. This also covers any address field of the record's own, so that a street can't be
  // taken for a picture's link.
  const [address] = asList(item.media_urls);
  const agent = agentOf(item, audience, props.showAssignedAgent);
  // The name decides whether anything is shown: an agent with an id but no name leaves no trace in
  // the row.
  const agentName = agent ? firstText(agent, "name") : "";
  const agentId = agent ? firstId(agent, "account_id") : "";

  // When onSelect is given, all of this sits inside Openable, buttons included. No handler here
  // stops a press from travelling up, so keeping SAVE from opening the property rests on Openable
  // and the button components.
  const row = (
    <>
      <PropertyHeroThumb
        nodeId={
          firstId(item, "hero_media_node_id", "media_node_id", "preview_node_id") || firstId(asRecord(medium), "id")
        }
        mediaUrl={firstText({ ...item, address }, "hero_media_url", "media_url", "thumb_url", "address")}
        docApi={props.docApi}
        propertyType={firstText(item, "unit_type")}
        community={firstText(item, "community")}
        alt={title}
        whenNear
      />
      <div className={styles.body}>
        <strong className={styles.title}>{title}</strong>
        {meta ? (
          <span className={styles.meta}>
            <FactLine>{meta}</FactLine>
          </span>
        ) : null}
        <div className={styles.badges}>
          <InventoryBadges item={item} audience={audience} saved={saved} showPublication={props.showPublication} />
          {agentName && agent && agentId && onSelectAgent ? (
            <WordButton onClick={(press) => onSelectAgent(agentId, agent, press)}>AGENT · {agentName}</WordButton>
          ) : agentName ? (
            <InventoryChip tone="gold">AGENT · {agentName}</InventoryChip>
          ) : null}
          {props.extraMetaSlot}
        </div>
      </div>
      <div className={styles.end}>
        <div className={styles.price}>
          <span>{formatAedPrice(price)}</span>
          <small>{formatPsfPrice(price, inventorySize(item))}</small>
        </div>
        <div className={styles.actions}>
          {onToggleSave ? (
            <WordButton
              quiet
              aria-label={saved ? "Remove from saved" : "Save property"}
              aria-pressed={saved}
              onClick={() => onToggleSave(item)}
            >
              {saved ? "SAVED" : "SAVE"}
            </WordButton>
          ) : null}
          {onToggleCompare ? (
            <WordButton
              quiet
              aria-label={compared ? "Remove from compare" : "Add to compare"}
              aria-pressed={compared}
              onClick={() => onToggleCompare(item)}
            >
              {compared ? "COMPARING" : "COMPARE"}
            </WordButton>
          ) : null}
          <PortalButton small disabled={!onSelect} onClick={(press) => onSelect?.(item, press)}>
            {inspectLabel}
          </PortalButton>
        </div>
      </div>
    </>
  );
  // The whole row and its details button lead to the same onSelect, and one press must reach it
  // once. The title is also the label under which the row is announced.
  return onSelect ? (
    <Openable label={title} className={styles.row} onOpen={(event) => onSelect(item, event)}>
      {row}
    </Openable>
  ) : (
    <div className={styles.row}>{row}</div>
  );
}
