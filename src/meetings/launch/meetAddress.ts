import { removeAuthParams } from "../../session/identity/signInAddress";
import { deployment } from "../../shell/deploymentSettings";
import { decodedPart } from "../../shell/links/decodedPart";

const MEET = "/meet/";

/** What a meeting's link says. */
export function readMeetAddress({ pathname, search }: Pick<Location, "pathname" | "search">) {
  const query = new URLSearchParams(search);
  const [roomId = ""] = pathname.slice(MEET.length).split("/");
  return {
    roomId: pathname.startsWith(MEET) ? decodedPart(roomId) : "",
    token: query.get("t") ?? "",
    name: query.get("name")?.trim() ?? "",
    returnTo: query.get("return_to") ?? "",
  };
}

/**
 * A path of this very site that isn't another meeting and signs nobody in; "" for anything else, however it is written.
 */
function ownPath(returnTo: string, { origin }: Pick<Location, "origin">): string {
  if (!returnTo.startsWith("/") || !URL.canParse(returnTo, origin)) return "";
  const address = new URL(returnTo, origin);
  // Two slashes at the start of a link name another site.
  if (address.origin !== origin || ["//", MEET].some((start) => address.pathname.startsWith(start))) return "";
  removeAuthParams(address);
  return address.pathname + address.search + address.hash;
}

const PORTALS = [
  ["desk", "← RETURN TO QENT DESK"],
  ["broker", "← RETURN TO PARTNER DESK"],
  ["capital", "← RETURN TO CAPITAL PORTAL"],
] as const;

/** The way back from a meeting, and its words. */
export function meetReturnTarget(
  returnTo: string,
  isSignedIn: boolean,
  at: Pick<Location, "origin" | "hostname">,
): { address: string; label: string } {
  const path = ownPath(returnTo, at);
  if (path) return { address: path, label: "← RETURN TO DESK" };
  if (!isSignedIn) return { address: deployment.publicSite, label: "← ZORV QENT PRIVATE CONCIERGE" };
  const [, label = "← RETURN TO CLIENT PORTAL"] = PORTALS.find(([name]) => at.hostname.includes(name)) ?? [];
  return { address: "/", label };
}
