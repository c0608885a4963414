import { houseRecords } from "../../session/loading/houseRecords";
import { askHouse } from "../../session/requests/askHouse";
import { asRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { asCount, asId, record, textOf } from "../../session/requests/replyRecords";
import type { HouseEventName } from "../../shell/houseEvents";

declare module "../../shell/houseEvents" {
  interface HouseEvents {
    /** The House has recorded a mandate. */
    "zq:mandates-updated": { record: ReplyRecord; mandate_type: "purchase" | "disposal" };
    /** One of them is a sale, or the sale has changed. */
    "zq:disposals-updated": ReplyRecord;
  }
}

/** One of a client's lists, by the client's id. Its rows are whole, for each screen reads other members of them. */
const listAt = (path: string, events?: readonly HouseEventName[]) =>
  houseRecords(async (clientId, signal): Promise<readonly ReplyRecord[]> => {
    const rows = await askHouse(path + encodeURIComponent(clientId), { signal });
    // What can't be read is not the same as none. Each view has its own words for it.
    if (!Array.isArray(rows)) throw new Error();
    return rows.map(asRecord);
  }, events);
const clientList = (name: string, events?: readonly HouseEventName[]) => listAt(`/client/${name}/`, events);

/** Also one that the client has only spoken of. */
const NEWS_OF_MANDATES = ["zq:mandates-updated", "zq:voice-mandate-recorded"] as const;

/** Where purchases take their course. */
export const clientRooms = clientList("rooms");
/** What the House sells for the client. */
export const clientDisposals = clientList("disposals", ["zq:disposals-updated"]);
/** What the client has asked the House to buy, drafts included. */
export const clientRequirements = clientList("requirements", NEWS_OF_MANDATES);
/** What the House sources for the client, however it was filed. */
export const clientMandates = clientList("mandates", NEWS_OF_MANDATES);

/** What the client is asked to sign, or has been. */
export const clientSignatures = listAt("/esign/requests?signer_kind=client&signer_ref=");
/** What the House offers this client alone. */
export const clientInvitations = clientList("invitations");

/** A row of `clientMandates`. */
export const readMandate = record({
  id: asId,
  brief: textOf("brief"),
  cls: textOf("cls"),
  budget: (_value, { budget_max }) => asCount(budget_max),
  state: textOf("status", "state"),
  created: textOf("created"),
});
