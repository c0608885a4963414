import { API_BASE_URL } from "../../shell/apiAddresses";
import { askedAhead } from "../requests/askedAhead";
import { bearerHeader } from "../requests/requestHeaders";
import { fetchWithTimeout } from "../requests/timedRequest";

export const AUTH_ME_TIMEOUT_MS = 12_000;

/** Asks the House whose session a token is. */
export const askForMe = askedAhead((token: string) =>
  fetchWithTimeout(
    `${API_BASE_URL}/auth/me`,
    { headers: { ...bearerHeader(token), "X-Zorv-Portal": "1" } },
    AUTH_ME_TIMEOUT_MS,
  ),
);
