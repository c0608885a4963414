/*
 * Checks that the open save dialog takes in messages that are put in front of those it started
 * with.
 */
import { expect, test } from "vitest";
import { render } from "vitest-browser-react";
import { createThreadMessages } from "../state/threadMessages";
import { ConversationFiles } from "./ConversationFiles";

test("a long conversation is taken along whole, though its beginning arrives last", async () => {
  const messages = createThreadMessages();
  messages.append({ who: "client", text: "The newest question" });
  const screen = await render(
    <ConversationFiles messages={messages} clientName="" surface="client-concierge" onClose={() => {}} />,
  );
  await expect.element(screen.getByText(/^1 messages selected/)).toBeVisible();
  // Prepending changes the first id, which is the panel's key, so a fresh panel counts 2 + 1 = 3
  // messages.
  messages.prepend([
    { who: "client", text: "The first question" },
    { who: "agent", text: "The first answer" },
  ]);
  await expect.element(screen.getByText(/^3 messages selected/)).toBeVisible();
});
