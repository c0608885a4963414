/** The seats of the House's own people. */
export const HOUSE_ROLES: readonly string[] = ["house", "desk", "staff", "admin", "mlro"];

/** Whether a seat belongs to the House's own people. */
export function isHouseRole(role: string | null | undefined): boolean {
  return HOUSE_ROLES.includes(role?.trim().toLowerCase() ?? "");
}
