import { askHouse, HouseRefusal } from "../../session/requests/askHouse";
import { replyFailureText } from "../../session/requests/replyFailure";
import type { MandateType } from "../records/mandateRecords";

export type MandateStep = "activate" | "pause" | "withdraw";

const roots = { purchase: "/client/requirements", disposal: "/client/disposals" } as const;

/** Where the House keeps a mandate. */
export const mandatePath = (type: MandateType, id: string) => `${roots[type]}/${encodeURIComponent(id)}`;

/** A purchase changes its status, while a sale has a request of its own for each step. */
function stepRequest(type: MandateType, id: string, step: MandateStep): Parameters<typeof askHouse> {
  const path = mandatePath(type, id);
  if (type === "disposal") return [`${path}/${step === "activate" ? "resume" : step}`, { body: {} }];
  if (step === "activate") return [`${path}/activate`, { body: {} }];
  return [path, { method: "PATCH", body: { status: step === "pause" ? "paused" : "withdrawn" } }];
}

/** Writes to a mandate; a refusal speaks in its own words, else with `otherwise`. */
export async function writeToMandate(
  [path, request]: Parameters<typeof askHouse>,
  otherwise: string,
  members: readonly string[] = ["detail", "message"],
): Promise<void> {
  try {
    await askHouse(path, { ...request, mayBeEmpty: true, otherwise: () => otherwise });
  } catch (failure) {
    if (!(failure instanceof HouseRefusal && failure.status)) throw failure;
    throw new HouseRefusal(replyFailureText(failure.reply, otherwise, members), failure.status, failure.reply);
  }
}

/** The references of those that the member has withdrawn on this page, be it that the answer was lost. */
export const withdrawnHere = new Set<string>();

/** Takes a mandate to another state of its life. */
export function changeMandateStatus(
  type: MandateType,
  id: string,
  step: MandateStep,
  otherwise: string,
): Promise<void> {
  if (step === "withdraw") withdrawnHere.add(id);
  return writeToMandate(stepRequest(type, id, step), otherwise);
}
