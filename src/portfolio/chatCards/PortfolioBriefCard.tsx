/*
 * Sums up the client's holdings in a card of the conversation: valuation, equity, yield and the
 * best home. Each figure is looked up under several names, in order of preference, and the first
 * that is present is shown, even if it is 0. The button opens the book without naming a tab.
 */
import { asId } from "../../session/requests/replyRecords";
import { formatPortfolioAed, formatPortfolioPercent } from "../../ui/formats/moneyText";
import { Card } from "../../ui/panels/Card";
import { WordButton } from "../../ui/primitives/WordButton";
import { Fact, Facts } from "../../ui/records/Facts";
import { openBookPanel } from "../bookPanel";
import { type BookCardProps, figureIn, valuesOf } from "./cardValues";
import styles from "./chatCards.module.css";

interface PortfolioBriefCardProps extends BookCardProps {
  onOpenWorkspace?: () => void;
}

/** All that the client owns, in four figures. */
export function PortfolioBriefCard({ card, onOpenWorkspace = () => openBookPanel() }: PortfolioBriefCardProps) {
  // These may be the card's data or the card itself; valuesOf picks the latter when the data is
  // empty or only repeats what stands beside it.
  const values = valuesOf(card);
  // A count that is null is passed over for the next name, and with none at all it is 0.
  const count = figureIn(values, "active_count", "active_properties_count", "property_count");
  // Without a named top asset the count chooses the words: 2 gives "Managed Asset", 0 gives "No
  // Active Assets".
  const top = asId(values.top_performing_asset) || (count > 0 ? "Managed Asset" : "No Active Assets");
  return (
    <Card
      title="MANAGED PORTFOLIO BRIEF"
      subtitle="Real Estate Portfolio Intelligence"
      state={`${count} Properties Active`}
    >
      <Facts className={styles.pairs}>
        <Fact label="PORTFOLIO VALUATION" figure leading>
          {formatPortfolioAed(figureIn(values, "total_gav_aed", "total_valuation_aed", "gav_aed"))}
        </Fact>
        <Fact label="NET EQUITY" figure>
          {formatPortfolioAed(figureIn(values, "net_equity_aed", "equity_aed", "net_operating_income_aed"))}
        </Fact>
        <Fact label="WEIGHTED NET YIELD" figure>
          <span className={styles.green}>
            {formatPortfolioPercent(figureIn(values, "weighted_net_yield_pct", "net_yield_pct"))}
          </span>
        </Fact>
        <Fact label="TOP ASSET">
          <span className={styles.name} title={top} dir="auto">
            {top}
          </span>
        </Fact>
      </Facts>
      <div>
        <WordButton onClick={onOpenWorkspace}>Open Real Estate Workspace →</WordButton>
      </div>
    </Card>
  );
}
