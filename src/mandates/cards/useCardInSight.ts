import { type RefCallback, useState } from "react";
import { useAnswerInSight } from "../../ui/focus/useAnswerInSight";
import { useFocusKept } from "../../ui/focus/useFocusKept";

/**
 * Keeps the focus in a mandate's card whose `step` changes, and brings the card into sight once the House has what was
 * `sent`: without its form it is so short that the member would look at what follows.
 */
export function useCardInSight(step: unknown, isConfirmed: boolean) {
  const card = useFocusKept<HTMLDivElement>(step);
  const [press, setPress] = useState<object>();
  const confirmation = useAnswerInSight<HTMLDivElement>(isConfirmed ? press : null);
  const ref: RefCallback<HTMLDivElement> = (element) => {
    card.current = element;
    confirmation.current = element;
  };
  return { card, ref, sent: () => setPress({}) };
}
