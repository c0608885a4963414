import { useEffect, useState } from "react";
import { getStoredToken } from "../../session/sessionStore";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { fetchSaveTargets } from "../../vault/documents/vaultSaving";

/** Whether the member's firm lets its people keep things to themselves; asked each time `isNeeded` becomes true. */
export function useFirmPrivacy(isNeeded: boolean): boolean {
  const [isAllowed, setAllowed] = useState(false);
  useEffect(() => {
    if (!isNeeded) return;
    fetchSaveTargets(API_BASE_URL, getStoredToken()).then(
      ({ firm }) => setAllowed(firm?.allowPrivate ?? false),
      () => {},
    );
  }, [isNeeded]);
  return isAllowed;
}
