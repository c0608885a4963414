import type { HouseMode } from "../../session/houseMode";
import { classNames } from "../../ui/styles/classNames";
import styles from "./HouseSelector.module.css";

/** The choice between the House's desks, where the House offers it. */
export interface HouseChoice {
  mode: HouseMode;
  onSwitch: (mode: HouseMode) => void;
}

interface HouseSelectorProps extends HouseChoice {
  className?: string;
  "data-testid": string;
  /** The identifiers of the two buttons. */
  testIds: Readonly<Record<HouseMode, string>>;
}

const HOUSES = [
  ["real_estate", "REAL ESTATE"],
  ["corporate", "PRIVATE OFFICE"],
] as const;

/** The House's desks side by side; the one that the member is at is pressed. */
export function HouseSelector({ mode, onSwitch, className, testIds, "data-testid": testId }: HouseSelectorProps) {
  return (
    <fieldset aria-label="Operating house" data-testid={testId} className={classNames(styles.houses, className)}>
      {HOUSES.map(([house, label]) => (
        <button
          key={house}
          type="button"
          aria-pressed={house === mode}
          data-testid={testIds[house]}
          onClick={() => onSwitch(house)}
        >
          {label}
        </button>
      ))}
    </fieldset>
  );
}
