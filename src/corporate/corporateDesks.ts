import { useEffect, useState } from "react";
import { askHouse } from "../session/requests/askHouse";
import { asList, asRecord, type ReplyRecord } from "../session/requests/replyFields";

/** The House's corporate desks, as it describes them. */
export interface CorporateDeskConfig extends ReplyRecord {
  desks: unknown[];
}

/** The desks to choose from; null where there is only one, or none. */
export async function readCorporateDesks(): Promise<CorporateDeskConfig | null> {
  const reply = asRecord(await askHouse("/corporate/config").catch(() => null));
  const desks = asList(reply.desks);
  return desks.length > 1 ? { ...reply, desks } : null;
}

/** The same for a view, which begins without. */
export function useCorporateDeskConfig(): CorporateDeskConfig | null {
  const [config, setConfig] = useState<CorporateDeskConfig | null>(null);
  useEffect(() => {
    let isHere = true;
    void readCorporateDesks().then((found) => {
      if (isHere) setConfig(found);
    });
    return () => {
      isHere = false;
    };
  }, []);
  return config;
}
