/*
 * Lists the payments that a card of the conversation announces, each with its sign, colour and
 * day, or a note when there are none. The entries are drawn as sent, without sorting or filtering
 * by date, so the ninety days are the sender's to keep. The button opens the tenancy tab of the
 * book unless the caller passes its own handler.
 */
import { asList, asRecord, firstText } from "../../session/requests/replyFields";
import { formatPortfolioAed } from "../../ui/formats/moneyText";
import { Card } from "../../ui/panels/Card";
import { WordButton } from "../../ui/primitives/WordButton";
import { classNames } from "../../ui/styles/classNames";
import { openBookPanel } from "../bookPanel";
import { type BookCardProps, figureIn, valuesOf } from "./cardValues";
import styles from "./chatCards.module.css";

interface ObligationsCardProps extends BookCardProps {
  onOpenWorkspace?: () => void;
}

/** What comes in and goes out within ninety days, in the House's order. */
export function ObligationsCard({ card, onOpenWorkspace = () => openBookPanel("tenancy") }: ObligationsCardProps) {
  // Anything but a list, such as the text "none", becomes an empty list here and ends in the note
  // below.
  const obligations = asList(valuesOf(card).obligations).map(asRecord);
  return (
    <Card title="UPCOMING 90-DAY OBLIGATIONS" subtitle="Cashflow Schedule & Milestones">
      {obligations.length > 0 ? (
        <ul className={styles.dues}>
          {obligations.map((each, at) => {
            // The first name that has text wins, so type "inflow" beside kind "outflow" is income.
            // Whatever isn't exactly "inflow", a missing type included, is shown as money going
            // out, with a minus and in gold.
            const isIncome = firstText(each, "type", "kind") === "inflow";
            return (
              // biome-ignore lint/suspicious/noArrayIndexKey: two may fall due alike, and none moves
              <li key={at}>
                <span dir="auto">{firstText(each, "title")}</span>
                <span className={classNames(styles.amount, isIncome ? styles.green : styles.gold)}>
                  {isIncome ? "+" : "-"}
                  {formatPortfolioAed(figureIn(each, "amount", "amount_aed"))}
                </span>
                <span className={styles.day}>{firstText(each, "date", "due_date") || "Scheduled"}</span>
              </li>
            );
          })}
        </ul>
      ) : (
        <p className={styles.note}>No upcoming off-plan installments or scheduled cashflows within the next 90 days.</p>
      )}
      <div>
        <WordButton onClick={onOpenWorkspace}>Open Tenancy & Cashflows →</WordButton>
      </div>
    </Card>
  );
}
