import { useCallback, useEffect, useMemo, useRef, useState } from "react";
import { askHouse } from "../../session/requests/askHouse";
import { failureText } from "../../session/requests/replyFailure";
import { asList, asRecord, asText, firstId } from "../../session/requests/replyFields";
import { exitAsksDuring } from "../../shell/leaveReasons";

/** What the House's intelligence has done or wants to do in a conversation. */
export interface ToolRun {
  run_id: string;
  /** "approval_required", "succeeded", "rejected" or another word. */
  status: string;
  summary: string;
  created_at: string;
}
export type RunVerdict = "approve" | "reject";

export const waitsForApproval = ({ status }: ToolRun): boolean => status === "approval_required";

const readRun = (given: unknown): ToolRun | [] => {
  const run = asRecord(given);
  const run_id = firstId(run, "run_id");
  if (!run_id) return [];
  return { run_id, status: asText(run.status), summary: asText(run.summary), created_at: asText(run.created_at) };
};

async function readRuns(conversationId: string): Promise<readonly ToolRun[]> {
  const reply = asRecord(await askHouse(`/ai/tools?conversation_id=${encodeURIComponent(conversationId)}`));
  return asList(reply.runs).flatMap(readRun);
}

const NOT_CONFIRMED = "This action could not be confirmed.";
const NOT_COMPLETED = "The server has not confirmed completion. Review the operation status.";

/** Has a run carried out or dropped. It counts as done only when the House says so of this very run. */
async function tellVerdict(runId: string, verdict: RunVerdict): Promise<void> {
  const path = `/ai/tools/${encodeURIComponent(runId)}/${verdict}`;
  const { id, status } = asRecord(await askHouse(path, { method: "POST", otherwise: NOT_CONFIRMED }));
  if (verdict === "approve" && !(id === runId && status === "succeeded")) throw new Error(NOT_COMPLETED);
}

/** What a run's time reads as; one that can't be read is the first of all. */
const beginOf = ({ created_at }: ToolRun) => Date.parse(created_at) || 0;

/** The messages with the decided runs between them, by time, and last what waits; each run by its id after `RUN_KEY`. */
export const RUN_KEY = "run:";
export function timeline(
  messages: readonly { localId: string; ts?: number }[],
  runs: readonly ToolRun[],
): readonly string[] {
  const decided = runs.filter((run) => !waitsForApproval(run)).sort((one, other) => beginOf(one) - beginOf(other));
  const keys = messages.flatMap(({ localId, ts }) => {
    const later = ts === undefined ? 0 : decided.findIndex((run) => beginOf(run) > ts);
    return [...decided.splice(0, later < 0 ? decided.length : later).map(({ run_id }) => RUN_KEY + run_id), localId];
  });
  return [...keys, ...[...decided, ...runs.filter(waitsForApproval)].map(({ run_id }) => RUN_KEY + run_id)];
}

interface ToolRunsHost {
  /** "" where the console has no tools. */
  conversationId: string;
  /** Tells the member why a run wasn't carried out. */
  say: (words: string) => void;
  onApplied?: () => void;
}

const NO_RUNS: readonly ToolRun[] = [];

/** The runs of a conversation, and the member's word on them. */
export function useToolRuns({ conversationId, say, onApplied }: ToolRunsHost) {
  const [known, setKnown] = useState({ conversationId: "", runs: NO_RUNS });
  const [deciding, setDeciding] = useState(false);
  const newest = useRef(0);
  const host = useRef({ say, onApplied, deciding });
  useEffect(() => {
    host.current = { say, onApplied, deciding };
  });

  const refreshToolRuns = useCallback(async () => {
    newest.current += 1;
    const asked = newest.current;
    if (!conversationId) return;
    // Whatever goes wrong, what is known stays.
    const runs = await readRuns(conversationId).catch(() => undefined);
    // A slow older list would bring back what was decided meanwhile.
    if (runs && asked === newest.current) setKnown({ conversationId, runs });
  }, [conversationId]);

  const decideToolRun = useCallback(
    async (runId: string, verdict: RunVerdict) => {
      if (host.current.deciding) return;
      host.current.deciding = true;
      setDeciding(true);
      const isDone = await exitAsksDuring(() => tellVerdict(runId, verdict)).then(
        () => true,
        (failure) => {
          host.current.say(failureText(failure, NOT_CONFIRMED));
          return false;
        },
      );
      await refreshToolRuns();
      setDeciding(false);
      if (isDone && verdict === "approve") host.current.onApplied?.();
    },
    [refreshToolRuns],
  );

  const runs = known.conversationId === conversationId ? known.runs : NO_RUNS;
  return useMemo(
    () => ({ runs, deciding, refreshToolRuns, decideToolRun }),
    [runs, deciding, refreshToolRuns, decideToolRun],
  );
}
