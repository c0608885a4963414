import { useEffect, useEffectEvent, useState } from "react";
import type { HomeWish } from "../../chat/intents/homeWish";
import { filedAs, fileListingRequirement, isToBeFiled } from "./requirementFiling";

/**
 * Whether the House has what the member asked the conversation for. Some wishes are filed by themselves, once; one that was
 * withdrawn since only by a press.
 */
export function useRequirementFiling(
  wish: HomeWish | null,
  role: string,
  useWithdrawn: (reference: string) => boolean = () => false,
) {
  const [filing, setFiling] = useState<HomeWish | null>(null);
  const reference = filedAs(wish);
  const isWithdrawn = useWithdrawn(reference);
  const isBusy = wish !== null && filing === wish;
  const step = isBusy ? "busy" : reference && !isWithdrawn ? "done" : "";

  const file = async () => {
    if (!wish || step) return;
    setFiling(wish);
    await fileListingRequirement(wish, role, isWithdrawn);
    setFiling((now) => (now === wish ? null : now));
  };
  const fileAlone = useEffectEvent(() => {
    if (isToBeFiled(wish, role)) void file();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new wish is looked at once
  useEffect(() => fileAlone(), [wish]);
  return { step, file } as const;
}
