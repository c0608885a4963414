/*
 * Lists the completed homes with tenant, rent and lease end, one table row each. Homes keep the
 * book's order, and archived ones stay in the list, marked as such. It is memoized, so choosing
 * another period beside it doesn't rebuild the rows.
 */
import { memo } from "react";
import { type PortfolioCurrency, portfolioMoney } from "../../../ui/formats/moneyText";
import { Part } from "../../../ui/panels/Part";
import { FigureTable } from "../../../ui/tables/FigureTable";
import type { ManagedProperty } from "../../book/managedPropertyRecords";
import { nameOf, nextRentText, rentOf } from "../../book/propertyFigures";
import styles from "./cashflow.module.css";

/**
 * Headings match the cells of a row by position alone, so both must change together.
 */
const COLUMNS = ["PROPERTY", "TENANT", "ANNUAL RENT", "EJARI #", "EXPIRY DATE", "STATUS"];

function rowOf(property: ManagedProperty, currency: PortfolioCurrency) {
  const { area, archived, lease_info, next_lease } = property;
  // What was sold or given up is nobody's to let.
  const status = archived ? "archived" : property.occupancy_status || "vacant";
  // Goes by the status worked out above, not by the record's own, so an archived home still
  // recorded as tenanted doesn't count as let.
  const isLet = status === "tenanted";
  // The next lease's text is joined on only when there is a current rent; without one the cell is
  // just a dash.
  const rent = rentOf(property);
  return [
    <span key="property" className={styles.home}>
      {nameOf(property)}
      <small>{area}</small>
    </span>,
    lease_info?.tenant_name || (isLet ? "Private Tenant" : archived ? "—" : "— (Vacant)"),
    <span key="rent" className={styles.rent}>
      {rent ? portfolioMoney(rent, currency) + nextRentText(next_lease, currency) : "—"}
    </span>,
    lease_info?.ejari_number || "—",
    lease_info?.lease_expiry || "—",
    <span key="status" className={isLet ? styles.good : undefined}>
      {status.replaceAll("_", " ").toUpperCase()}
    </span>,
  ];
}

interface LeaseRegisterProps {
  assets?: readonly ManagedProperty[];
  /** Stands there until they are read. */
  unread: string;
  currency: PortfolioCurrency;
}

/** Who lives in the finished homes, and until when. */
export const LeaseRegister = memo(function LeaseRegister({ assets, unread, currency }: LeaseRegisterProps) {
  // Unread assets give no homes either; the message below asks for the assets again to tell that
  // from a book without completed ones.
  const homes = assets?.filter(({ category }) => category === "completed") ?? [];
  return (
    <Part title="ACTIVE TENANCY LEASE REGISTER & EXPIRY LADDER">
      {homes.length > 0 ? (
        <FigureTable label="Leases" headings={COLUMNS} rows={homes.map((home) => rowOf(home, currency))} />
      ) : (
        <p className={styles.subject}>{assets ? "No completed properties registered in portfolio yet." : unread}</p>
      )}
    </Part>
  );
});
