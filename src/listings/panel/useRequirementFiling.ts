import { useEffect, useEffectEvent, useState } from "react";
import type { HomeWish } from "../../chat/intents/homeWish";
import { fileListingRequirement, isFiled, isToBeFiled } from "./requirementFiling";

/** Whether the House has what the member asked the conversation for; some wishes are filed by themselves, once. */
export function useRequirementFiling(wish: HomeWish | null, role: string) {
  const [filing, setFiling] = useState<{ wish?: HomeWish | null; step: "" | "busy" | "done" }>({ step: "" });
  const step = filing.wish === wish ? filing.step : isFiled(wish) ? "done" : "";

  const file = async () => {
    if (!wish || step) return;
    setFiling({ wish, step: "busy" });
    const isTaken = await fileListingRequirement(wish, role);
    setFiling((now) => (now.wish === wish ? { wish, step: isTaken ? "done" : "" } : now));
  };
  const fileAlone = useEffectEvent(() => {
    if (isToBeFiled(wish, role)) void file();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new wish is looked at once
  useEffect(() => fileAlone(), [wish]);
  return { step, file };
}
