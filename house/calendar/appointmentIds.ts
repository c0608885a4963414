import type { Store } from "../store";

const COUNT = "appointments";

/** One count for all that the House books, viewings included: "AP-1001". */
export function nextAppointmentId(store: Store): string {
  const count = Number(store.readSetting(COUNT) || 1000) + 1;
  store.writeSetting(COUNT, String(count));
  return `AP-${count}`;
}
