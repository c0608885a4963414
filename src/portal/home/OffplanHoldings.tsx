/*
 * Two sections of the home board: the client's homes under construction with their totals, and the
 * launches the client follows. Both ask isEligible first and put null in place of what they would
 * load by when it says no. Each renders nothing until there is at least one entry, so the board
 * shows no empty headings. Questions from the buttons go out through the board's onAsk.
 */
import {
  isGain,
  type OffplanPortfolio,
  ownOffplan,
  readLaunches,
  valuationOf,
} from "../../mandates/records/offplanHoldings";
import { useHouseRecords } from "../../session/loading/houseRecords";
import { useLoaded } from "../../session/loading/useLoaded";
import { askHouse } from "../../session/requests/askHouse";
import { deviceAedText } from "../../ui/formats/moneyText";
import { FactLine, factLine } from "../../ui/primitives/FactLine";
import { WordButton } from "../../ui/primitives/WordButton";
import { classNames } from "../../ui/styles/classNames";
import { HomeSection } from "./HomeSection";
import shared from "./home.module.css";
import { askedWith, type HomeSectionProps } from "./homeBoardProps";
import { OffplanContractCard } from "./OffplanContractCard";
import styles from "./OffplanHoldings.module.css";

/**
 * Matched exactly, in lower case. A seat without a role counts as "" and is therefore not
 * eligible.
 */
const ELIGIBLE_ROLES = ["client", "admin", "staff", "mlro"];

/** Only the real-estate house knows of homes that are being built. */
const isEligible = ({ token, actorRole = "", houseMode = "real_estate", isPrivateOffice }: HomeSectionProps) =>
  token !== "" && !isPrivateOffice && houseMode === "real_estate" && ELIGIBLE_ROLES.includes(actorRole);

/**
 * Expects at least one contract, which OffplanHoldings sees to: with none, the counts would agree
 * at 0 and the total would pass as complete.
 */
function Totals({ contracts, totals }: OffplanPortfolio) {
  const count = contracts.length;
  const valued = contracts.filter((contract) => valuationOf(contract) !== undefined).length;
  // A sum over only some of the homes would read as the worth of all, so one unvalued home
  // withholds it. With 3 contracts of which 2 are valued, the total is "Unavailable" and the note
  // below says 2 of 3 units valued.
  const total = valued === count ? totals.total_valuation_aed : undefined;
  const { total_capital_gain_aed: gain, total_capital_gain_pct: percent } = totals;
  // The gain rests on the same valuations, so it is withheld together with the total. The
  // percentage is text, where "" means unknown and "0" is a known gain; its sign also picks the
  // colour and the leading plus of the amount.
  const isGainKnown = total !== undefined && gain !== undefined && percent !== "";
  return (
    <>
      <dl className={shared.columns}>
        <div>
          <dt>PORTFOLIO VALUATION ESTIMATE</dt>
          <dd className={classNames(total === undefined && shared.unknown)}>
            {total === undefined ? "Unavailable" : deviceAedText(total)}
          </dd>
        </div>
        <div>
          <dt>UNREALIZED GAIN</dt>
          <dd className={isGainKnown ? (isGain(percent) ? shared.green : shared.red) : shared.unknown}>
            {isGainKnown ? `${isGain(percent) ? "+" : ""}${deviceAedText(gain)} (${percent}%)` : "Unavailable"}
          </dd>
        </div>
        <div>
          <dt>ACTIVE ALLOCATIONS</dt>
          <dd>
            {count} property {count > 1 ? "units" : "unit"}
          </dd>
        </div>
      </dl>
      {valued < count ? (
        <p className={shared.note}>
          {valued} of {count} units valued. Registered comparables are required for the remaining units.
        </p>
      ) : null}
    </>
  );
}

/** The homes that are being built for the client, and what they are worth by now. */
export function OffplanHoldings(board: HomeSectionProps) {
  // The hook runs on each render, with null for those who aren't eligible, because React needs
  // hooks called in the same order; the early return has to stay below it.
  const { answer: portfolio } = useHouseRecords(ownOffplan, isEligible(board) ? board.apiBase : null);
  // Covers both an answer that isn't there yet and a portfolio without contracts.
  if (!portfolio?.contracts.length) return null;
  // A contract without an id is keyed by its place in the list, which holds only as long as the
  // order does.
  return (
    <HomeSection title="OFF-PLAN HOLDINGS & QUARTERLY VALUATIONS">
      <Totals {...portfolio} />
      <div className={styles.contracts}>
        {portfolio.contracts.map((contract, at) => (
          <OffplanContractCard key={contract.id || at} contract={contract} onAsk={board.onAsk} />
        ))}
      </div>
    </HomeSection>
  );
}

/** New developments that the client keeps an eye on. */
export function TrackedLaunches(board: HomeSectionProps) {
  const { apiBase, token, actorRole } = board;
  // Whatever was read for another seat or session is never shown.
  const asked = isEligible(board) ? JSON.stringify([apiBase, token, actorRole]) : null;
  // The key names the address, the token and the role, so a change in one of them makes it a
  // different load. The signal is handed on to the request, which ties it to the load that began
  // it.
  const { answer: launches, error } = useLoaded(asked, async (signal) =>
    readLaunches(await askHouse("/offplan/watchlist", { ...askedWith(board), signal }), {}),
  );
  // A failed read hides the section, even if launches are at hand.
  if (error || !launches?.length) return null;
  return (
    <HomeSection title="TRACKED OFF-PLAN LAUNCHES">
      <ul>
        {launches.map(({ id, project_name, community, developer_name, notes }, at) => (
          <li key={id || at} className={classNames(shared.row, styles.launch)}>
            <div>
              <h3>{project_name}</h3>
              <p className={shared.note}>
                <FactLine>{factLine([community, developer_name])}</FactLine>
              </p>
              {notes ? <p>{notes}</p> : null}
            </div>
            <WordButton
              aria-label={`ANALYSE ${project_name}`}
              onClick={() =>
                board.onAsk?.(
                  `Give me a registered comps valuation and secondary market trajectory analysis for ${project_name} in ${community}.`,
                )
              }
            >
              ANALYSE
            </WordButton>
          </li>
        ))}
      </ul>
    </HomeSection>
  );
}
