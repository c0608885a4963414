import { tokenPerson } from "../../../session/seatIdentity";
import { getStoredToken } from "../../../session/sessionStore";
import { lastingStorage, tabStorage } from "../../../shell/browserStorage";

const VALID = /^[A-Za-z0-9_-]{8,64}$/;

function newKey(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(12));
  return `ck_${Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("")}`;
}

/**
 * What a room knows a member's browser by: who was admitted once comes back without waiting. Whoever signs in after them,
 * or nobody does, is a stranger to the room, also in a tab that has been open all along.
 */
export function getMeetingClientKey(roomId: string): string {
  const name = `zq_vc_ck_${roomId || "default"}`;
  const owner = tokenPerson(getStoredToken());
  const places = [tabStorage, lastingStorage];
  const own = places.filter((place) => (place.read(`${name} of`) ?? "") === owner);
  const key = own.map((place) => place.read(name) ?? "").find((each) => VALID.test(each)) ?? newKey();
  for (const place of places) {
    place.write(name, key);
    place.write(`${name} of`, owner);
  }
  return key;
}
