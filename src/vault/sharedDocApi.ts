import { unlessRefused } from "../session/requests/askHouse";
import { getStoredToken } from "../session/sessionStore";
import { API_BASE_URL } from "../shell/apiAddresses";
import { makeDocApi } from "./documents/documentsClient";

/** The terminal's one documents client, always with the session that is stored when it asks. */
export const docApi = makeDocApi({ apiBase: API_BASE_URL, getToken: getStoredToken });

/**
 * Whether a document is this file, whose upload got no answer: others of its name may have come meanwhile, also from another
 * device, and phones give one name to all photos.
 */
export const isFiledAs = async (id: string | undefined, { size }: File) =>
  id !== undefined && (await unlessRefused(docApi.meta(id)))?.size === size;
