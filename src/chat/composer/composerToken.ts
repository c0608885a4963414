import { getStoredToken } from "../../session/sessionStore";
import { lastingStorage } from "../../shell/browserStorage";

const CORPORATE_TOKEN_KEY = "zq.corp.token";

export type TokenGetter = () => string | null | undefined;

/** The session for a composer's requests: the host's own, else the stored one; empty when there is none. */
export function resolveComposerToken(getToken?: TokenGetter, token = ""): string {
  let given = "";
  try {
    given = getToken?.() || "";
  } catch {
    // A getter that fails has none to give.
  }
  return given || token || getStoredToken() || lastingStorage.read(CORPORATE_TOKEN_KEY) || "";
}
