import { getStoredToken } from "../session/sessionStore";
import { API_BASE_URL } from "../shell/apiAddresses";
import { makeDocApi } from "./documents/documentsClient";

/** The terminal's one documents client, always with the session that is stored when it asks. */
export const docApi = makeDocApi({ apiBase: API_BASE_URL, getToken: getStoredToken });
