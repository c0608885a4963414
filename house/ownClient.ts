import type { Seat } from "./accounts";
import { Refusal } from "./refusal";

/** For a request that names a client, such as "/client/mandates/:client": it answers that client alone. */
export function requireOwnClient({ ref }: Pick<Seat, "ref">, client: unknown): void {
  if (client !== ref) throw new Refusal(403, "Those records belong to another client.");
}
