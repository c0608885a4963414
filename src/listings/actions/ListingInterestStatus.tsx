import { StatusChip } from "../../ui/primitives/StatusChip";
import { WordButton } from "../../ui/primitives/WordButton";
import { openDealRoom } from "../../workspace/openRequests";
import { terminalHasView } from "../../workspace/panels/pageViews";
import { OFFER_STATUS_STYLES } from "../listingTexts";
import styles from "./ListingActionCenter.module.css";
import type { ListingInterest } from "./listingInterest";

const STATUSES: Readonly<Record<string, { label: string; tone: string }>> = {
  acknowledged: { label: "RECEIVED — UNDER QENT REVIEW", tone: "amber" },
  open: { label: "● REQUEST WITH QENT DESK", tone: "gold" },
  closed: { label: "COMPLETED", tone: "dim" },
};

function standing({ status, offer_status: offer, offer_acknowledged_at }: ListingInterest) {
  if (!offer) return Object.hasOwn(STATUSES, status) ? STATUSES[status] : undefined;
  if (offer === "proposed" && offer_acknowledged_at) return { label: "Acknowledged — Under Review", tone: "amber" };
  const known = Object.hasOwn(OFFER_STATUS_STYLES, offer) ? OFFER_STATUS_STYLES[offer] : undefined;
  return known ?? { label: offer.replaceAll("_", " "), tone: "gold" };
}

/** Leads to the room of a purchase, where the page has rooms. */
export const OpenDealRoom = ({ room }: { room: string | undefined }) =>
  room && terminalHasView("deals") ? (
    <WordButton onClick={() => openDealRoom(room)}>Open Deal Room →</WordButton>
  ) : null;

interface AnswerHouseProps {
  interest: ListingInterest | null | undefined;
  onAnswer: (() => void) | undefined;
}

/** Where the House has a question about an offer. A deal room has a field of its own for the answer. */
export const AnswerHouse = ({ interest, onAnswer }: AnswerHouseProps) =>
  onAnswer && interest?.offer_status === "clarification_requested" && !interest.room_id ? (
    <WordButton onClick={onAnswer}>Answer the House</WordButton>
  ) : null;

interface ListingInterestStatusProps {
  interest: ListingInterest | null | undefined;
  /** The House's answer has a place of its own. */
  brief?: boolean;
  onAnswer?: () => void;
}

/** How a member stands towards a home, and what the House has answered. */
export function ListingInterestStatus({ interest, brief = false, onAnswer }: ListingInterestStatusProps) {
  const shown = interest && standing(interest);
  if (!shown) return null;
  return (
    <span className={styles.standing}>
      <StatusChip tone={shown.tone}>{shown.label}</StatusChip>
      <OpenDealRoom room={interest.room_id} />
      {interest.house_reply && !brief ? <span className={styles.reply}>Qent Reply: {interest.house_reply}</span> : null}
      <AnswerHouse interest={interest} onAnswer={onAnswer} />
    </span>
  );
}
