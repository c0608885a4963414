import { useEffect } from "react";
import { clientDisposals, clientRooms } from "../../../mandates/records/clientLists";
import { clientOffplan, type OffplanPortfolio } from "../../../mandates/records/offplanHoldings";
import { goingOn } from "../../../mandates/sales/salesOnRecord";
import type { Reading } from "../../../session/loading/houseReading";
import { asText } from "../../../session/requests/replyFields";
import { asCount, asId, maybeText, record } from "../../../session/requests/replyRecords";
import { whenIdle } from "../../../shell/whenIdle";

const readRoom = record({ id: asId, status: asText, project: maybeText, community: maybeText });
export type HeldRoom = ReturnType<typeof readRoom>;

const readDisposal = record({
  id: asId,
  status: asText,
  building: maybeText,
  unit_no: asId,
  community: maybeText,
  beds: asId,
  size_sqft: asCount,
});
export type HeldDisposal = ReturnType<typeof readDisposal>;

export type Held<Value> = Value | "loading" | "unreadable";

/** What the client owns, buys and sells, as far as the House has answered. */
export interface ClientHoldings {
  offplan: Held<OffplanPortfolio>;
  /** Where purchases take their course; a signed one is a holding. */
  rooms: Held<readonly HeldRoom[]>;
  /** The sales that haven't ended. */
  disposals: Held<readonly HeldDisposal[]>;
}

function held<Answer, Value>({ answer, failed }: Reading<Answer>, read: (answer: Answer) => Value): Held<Value> {
  if (answer !== undefined) return read(answer);
  return failed ? "unreadable" : "loading";
}

/** What the model answers from when the client asks about their property. It never waits for what isn't there yet. */
export const clientHoldings = (clientId: string): ClientHoldings => ({
  offplan: held(clientOffplan.known(clientId), (portfolio) => portfolio),
  rooms: held(clientRooms.known(clientId), (rows) => rows.map(readRoom)),
  disposals: held(clientDisposals.known(clientId), (rows) => goingOn(rows).map(readDisposal)),
});

/** Has the client's holdings at hand for the next message; null asks nothing yet. */
export function useClientHoldings(clientId: string | null): void {
  useEffect(() => {
    if (clientId === null) return;
    let stops: (() => void)[] | undefined = [];
    // The conversation is drawn first.
    void whenIdle().then(() => {
      if (stops) stops = [clientOffplan, clientRooms, clientDisposals].map(({ follow }) => follow(clientId, () => {}));
    });
    return () => {
      for (const stop of stops ?? []) stop();
      stops = undefined;
    };
  }, [clientId]);
}
