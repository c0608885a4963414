import { useLoaded } from "../../session/loading/useLoaded";

/**
 * What the House works out for a choice of the member, such as a period or a slider's step. The last figures stay, as
 * `stale` ones, until those of the new choice are there; those of another subject never do, nor does a failure keep any.
 */
export function useFigures<Answer>(
  { subject = "", choice }: { subject?: string; choice: string | null },
  read: (signal: AbortSignal) => Promise<Answer>,
  otherwise: string,
) {
  const { answer, loading, error, reload } = useLoaded(
    choice === null ? null : `${subject} ${choice}`,
    async (signal) => ({ subject, figures: await read(signal) }),
    { otherwise, keepsLast: true, events: ["zq:re-portfolio-updated"], onReturn: true },
  );
  const figures = !error && answer?.subject === subject ? answer.figures : undefined;
  return { figures, loading, isStale: loading && figures !== undefined, error, reload };
}
