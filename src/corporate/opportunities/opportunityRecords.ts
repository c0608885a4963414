import { asText } from "../../session/requests/replyFields";
import { asId, record } from "../../session/requests/replyRecords";

export const readOpportunity = record({
  id: asId,
  title: asText,
  teaser: asText,
  /** "published" while access can be asked for. */
  status: asText,
  /** The member's access: "" before they have asked, "granted" once the data room is open to them. */
  my_access: asText,
});
export type CorporateOpportunity = ReturnType<typeof readOpportunity>;

/** A document of the Vault, in a data room. */
export const readRoomDocument = record({ id: asId, name: asText });
export type DataRoomDocument = ReturnType<typeof readRoomDocument>;
