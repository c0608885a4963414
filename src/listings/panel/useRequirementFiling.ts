import { useEffect, useEffectEvent, useState } from "react";
import type { HomeWish } from "../../chat/intents/homeWish";
import { useLoaded } from "../../session/loading/useLoaded";
import { type FindFiled, filedAs, fileListingRequirement, isToBeFiled, requirementOf } from "./requirementFiling";

/** What the House's list tells of requirements that were filed. */
export interface FiledRequirements {
  /** Whether the member has withdrawn one, by its reference. */
  useWithdrawn?: (reference: string) => boolean;
  findFiled?: FindFiled;
}

/**
 * Whether the House has what the member asked the conversation for. Some wishes are filed by themselves, once; one that was
 * withdrawn since only by a press.
 */
export function useRequirementFiling(
  wish: HomeWish | null,
  role: string,
  { useWithdrawn = () => false, findFiled }: FiledRequirements,
) {
  const [filing, setFiling] = useState<HomeWish | null>(null);
  const requirement = requirementOf(wish, role);
  const before = useLoaded(
    requirement && findFiled && !isToBeFiled(wish) ? JSON.stringify(requirement) : null,
    async () => (requirement && findFiled?.(requirement)) || "",
  );
  const reference = filedAs(wish) || before.answer || "";
  const isWithdrawn = useWithdrawn(reference);
  const isBusy = wish !== null && filing === wish;
  const step = isBusy ? "busy" : reference && !isWithdrawn ? "done" : "";

  const file = async (isPressed: boolean) => {
    if (!wish || step) return;
    setFiling(wish);
    const find = findFiled && ((asked: object) => findFiled(asked, isPressed));
    await fileListingRequirement(wish, role, { anew: isWithdrawn, find });
    setFiling((now) => (now === wish ? null : now));
  };
  const fileAlone = useEffectEvent(() => {
    if (requirement && isToBeFiled(wish)) void file(false);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new wish is looked at once
  useEffect(() => fileAlone(), [wish]);
  return { step, file: requirement ? () => void file(true) : undefined } as const;
}
