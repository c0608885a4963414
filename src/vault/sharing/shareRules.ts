import { HouseRefusal } from "../../session/requests/askHouse";
import { failureText } from "../../session/requests/replyFailure";
import { readStoredMember } from "../../session/sessionStore";

export const SHARE_NOTE_MAX = 2000;

/** The seats that may share with all agents at once. */
export const HOUSE_SHARE_ROLES: readonly string[] = ["staff", "mlro", "admin"];

export const canShareAllAgents = (role: string) => HOUSE_SHARE_ROLES.includes(role.toLowerCase());

export const readStoredRole = () => readStoredMember()?.role ?? "";

const wordedFor = (otherwise: string) => (failure: unknown) =>
  failure instanceof HouseRefusal && failure.status === 404
    ? "Sharing is not available right now."
    : failureText(failure, otherwise);

export const shareFailureText = wordedFor("The share could not be sent.");
export const sharedFilesErrorText = wordedFor("Shared files could not be read.");
