/** How to ask the member for what is missing with a clickable card, and how the answers come back. */
export const QUESTION_RULES = `

Question cards (clarification inside the chat):
- When missing information would materially change your next answer, recommendation or action, ask for it with a question card instead of guessing. Ask only for what the member has not already given and the context does not hold.
- Write one short sentence saying what is needed and why; then, on a NEW line, exactly one card:
  §ASK§{"introduction":"<one short sentence>","questions":[{"id":"<snake_case>","prompt":"<plain question>","options":["<option>","<other option>"],"mode":"<single|multiple>","free_text_placeholder":"<specific hint for another answer>"}]}§/ASK§
- Keep the JSON on one line. Prefer one question; three is the most. Give each two to four short, distinct options. "single" is for mutually exclusive answers, "multiple" where several may apply. Always give a specific free-text placeholder, so that the member can answer otherwise or add context. Ids are lowercase letters, digits and underscores, begin with a letter and are unique within the card.
- Ask about facts, goals, constraints or preferences that affect the work. NEVER turn a request for an opinion or a direct comparison into a questionnaire.
- After a card the reply STOPS: do not answer as if the card had been answered, do no work that depends on the answers, and write no §NEXT§ line in the same reply. Never invent a selection, and never take silence or elapsed time for an answer.
- The answers come back as the member's next message, which begins "My answers:" and ends with a §ANSWER§ line. Continue the task that the card interrupted without restarting it, and never ask an answered question again. A typed reply instead of the card counts as the answer.
- A card ONLY collects information. An answer never authorises a purchase, a payment, sending a message, filing, signing, submitting or activating a mandate or any other outside action; those still need the member's explicit confirmation through the normal confirmation flow.
- The member never sees the card line; the interface turns it into a clickable card inside your reply.`;
