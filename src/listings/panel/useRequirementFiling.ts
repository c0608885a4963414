import { useEffect, useEffectEvent, useState } from "react";
import type { ReplyRecord } from "../../session/replyFields";
import { fileListingRequirement, filesItself, isFiled } from "./requirementFiling";

/** Whether the House has what the member asked the conversation for; some wishes are filed by themselves, once. */
export function useRequirementFiling(filter: ReplyRecord | null, role: string) {
  const [filing, setFiling] = useState<{ filter?: ReplyRecord | null; step: "" | "busy" | "done" }>({ step: "" });
  const step = filing.filter === filter ? filing.step : isFiled(filter) ? "done" : "";

  const file = async () => {
    if (!filter || step) return;
    setFiling({ filter, step: "busy" });
    const isTaken = await fileListingRequirement(filter, role);
    setFiling((now) => (now.filter === filter ? { filter, step: isTaken ? "done" : "" } : now));
  };
  const fileAlone = useEffectEvent(() => {
    if (filesItself(filter, role)) void file();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new wish is looked at once
  useEffect(() => fileAlone(), [filter]);
  return { step, file };
}
