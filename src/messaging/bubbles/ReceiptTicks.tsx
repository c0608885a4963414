/*
 * Draws how far an own message has come as a clock with "24h", one tick or two. A WhatsApp state
 * that the table knows decides alone; without one, `isRead` chooses between "Read" and
 * "Delivered", both with two ticks.
 */
import { SignGlyph } from "../../ui/primitives/SignGlyph";
import styles from "./ReceiptTicks.module.css";

/** What WhatsApp tells of a message, by its state. */
const WHATSAPP = new Map([
  ["queued_window_closed", { title: "Queued (24h WhatsApp window closed)", mark: "wait" }],
  ["sent", { title: "Sent to WhatsApp", mark: "once" }],
  ["delivered", { title: "Delivered on WhatsApp", mark: "twice" }],
  ["read", { title: "Read on WhatsApp", mark: "twice" }],
]);

interface ReceiptTicksProps {
  /** Somebody in the conversation has read it. */
  isRead: boolean;
  whatsApp?: string;
}

/** How far a message of the member's own has come. */
export function ReceiptTicks({ isRead, whatsApp = "" }: ReceiptTicksProps) {
  // An unknown or missing state finds nothing here, so the conversation's own marks count and
  // `data-wa-delivery` is left out.
  const told = WHATSAPP.get(whatsApp);
  // WhatsApp's word goes first: "delivered" gives false even when `isRead` is true.
  const read = told ? whatsApp === "read" : isRead;
  const { title, mark } = told ?? { title: read ? "Read" : "Delivered", mark: "twice" };
  return (
    <span
      role="img"
      aria-label={title}
      title={title}
      data-testid="msg-receipt-ticks"
      data-read={read}
      data-wa-delivery={told && whatsApp}
      className={styles.ticks}
    >
      {mark === "wait" ? (
        <>
          <SignGlyph sign="clock" size={10} /> 24h
        </>
      ) : (
        <svg aria-hidden="true" viewBox="0 0 17 10" width="17" height="10">
          <path d={mark === "once" ? "m4 5.2 3.2 3.3 6-7" : "m1 5.2 3.2 3.3 6-7M7.2 7.4l1.1 1.1 6.2-7"} />
        </svg>
      )}
    </span>
  );
}
