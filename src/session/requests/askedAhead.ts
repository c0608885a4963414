/** A start that takes longer asks anew. */
const FRESH_MS = 30_000;

interface AskedAhead<Input extends readonly string[], Answer> {
  /** Asks now for whoever asks the same next. */
  begin: (...input: Input) => void;
  ask: (...input: Input) => Promise<Answer>;
}

/**
 * A question that the page's start asks while the code that needs the answer is still on its way. The session is part of
 * the input: the answer goes once, to the seat that it was begun for, and is dropped as soon as another one asks.
 */
export function askedAhead<Input extends readonly [token: string, ...string[]], Answer>(
  question: (...input: Input) => Promise<Answer>,
): AskedAhead<Input, Answer> {
  let begun: { key: string; at: number; answer: Promise<Answer>; failed?: true } | undefined;
  const keyOf = (input: Input) => JSON.stringify(input);
  return {
    begin: (...input) => {
      const key = keyOf(input);
      if (begun?.key === key) return;
      const mine: typeof begun = { key, at: performance.now(), answer: question(...input) };
      begun = mine;
      mine.answer.catch(() => {
        mine.failed = true;
      });
    },
    ask: (...input) => {
      const last = begun;
      begun = undefined;
      // A refusal, such as for terms that were still to be accepted, is no answer to who asks later.
      const isMeant = last?.key === keyOf(input) && !last.failed && performance.now() - last.at < FRESH_MS;
      return isMeant ? last.answer : question(...input);
    },
  };
}
