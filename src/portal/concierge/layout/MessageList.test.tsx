/*
 * Renders a stored message with one unreadable field and checks that its text still shows, with an
 * alert in place of the part that failed.
 */
import { expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { createThreadMessages } from "../../../workspace/conversation/threadMessages";
import { readStoredMessage } from "../state/storedMessages";
import { MessageList } from "./MessageList";

test("a stored message that can't be shown costs nothing but itself", async () => {
  // Keeps the expected rendering error out of the test's output.
  vi.spyOn(console, "error").mockImplementation(() => {});
  // Turning this object into a string throws a TypeError: its own `toString` is not a function,
  // and the inherited `valueOf` gives back an object.
  const unreadable = { toString: "no function" };
  const page = { kind: "link", ok: true, name: "Listing", id: "d1", fields: { view: unreadable } };
  const stored = { id: "m1", who: "house", partial: false, clipped: false, by_name: "" };
  const messages = createThreadMessages();
  messages.prepend(
    readStoredMessage({ ...stored, text: "The page is filed.", context: { filing: { filed: [page] } } }),
  );

  const screen = await render(<MessageList messages={messages} busy={false} />);
  await expect.element(screen.getByText("The page is filed.")).toBeVisible();
  await expect.element(screen.getByRole("alert")).toHaveTextContent("This part could not be shown.");
});
