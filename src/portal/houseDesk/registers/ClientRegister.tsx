/*
 * Lists the clients in the book as one table, a row for each in the book's own order. A missing
 * tier or KYC state shows as "—".
 */
import { Part } from "../../../ui/panels/Part";
import { AedValue } from "../../../ui/primitives/AedValue";
import { StatusChip } from "../../../ui/primitives/StatusChip";
import { FigureTable } from "../../../ui/tables/FigureTable";
import type { DeskBook } from "../deskBook";
import { useBook } from "../useBook";

/** Whom the House serves. */
export function ClientRegister({ book }: { book: DeskBook }) {
  // A KYC state other than "VERIFIED", a missing one included, gets the amber chip, so a new state
  // needs no change here to stand out.
  const clients = useBook(book, (record) => record.clients);
  return (
    <Part title="Client register">
      <FigureTable
        label="Client register"
        headings={["ID", "Name", "Tier", "KYC", "Autonomy ceiling", "Interests"]}
        rows={clients.map(({ id, name, tier, kyc, ceiling, interests }) => [
          id,
          name,
          tier ?? "—",
          <StatusChip key="kyc" tone={kyc === "VERIFIED" ? "green" : "amber"}>
            {kyc ?? "—"}
          </StatusChip>,
          <AedValue key="ceiling" v={ceiling} />,
          interests.join(" · "),
        ])}
      />
    </Part>
  );
}
