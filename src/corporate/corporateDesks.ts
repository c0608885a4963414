import { useEffect, useState } from "react";
import { askHouse, HouseRefusal } from "../session/requests/askHouse";
import { asList, asRecord, type ReplyRecord } from "../session/requests/replyFields";

/** The House's corporate desks, as it describes them. */
export interface CorporateDeskConfig extends ReplyRecord {
  desks: unknown[];
}

/** Who isn't signed in, or may not know of the desks, has none. Any other failure says nothing about them. */
const NO_DESKS: readonly unknown[] = [401, 403, 404];

/** The desks to choose from; null where there is only one, or none. Fails while the House can't say. */
export async function readCorporateDesks(): Promise<CorporateDeskConfig | null> {
  try {
    const confirms = (reply: ReplyRecord) => Array.isArray(reply.desks);
    const reply = asRecord(await askHouse("/corporate/config", { confirms }));
    const desks = asList(reply.desks);
    return desks.length > 1 ? { ...reply, desks } : null;
  } catch (failure) {
    if (failure instanceof HouseRefusal && NO_DESKS.includes(failure.status)) return null;
    throw failure;
  }
}

/** The same for a view, which begins without. */
export function useCorporateDeskConfig(): CorporateDeskConfig | null {
  const [config, setConfig] = useState<CorporateDeskConfig | null>(null);
  useEffect(() => {
    let isHere = true;
    readCorporateDesks().then(
      (found) => {
        if (isHere) setConfig(found);
      },
      () => {},
    );
    return () => {
      isHere = false;
    };
  }, []);
  return config;
}
