import { beforeEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { openInTurn } from "../../ui/dialogs/openDialogs";
import { HeardOnce } from "./HeardOnce";
import { MessageThread } from "./MessageThread";
import { readOutWords } from "./readOut";

/** What a screen reader says: each piece of text that comes into a live region. */
let heard: string[];
beforeEach(() => {
  heard = [];
  const observer = new MutationObserver((changes) => {
    for (const { target, addedNodes } of changes) {
      const region = target.parentElement && (target as Element).closest("[aria-live], [role=log], [role=status]");
      if (!region || region.getAttribute("aria-live") === "off") continue;
      for (const node of addedNodes) heard.push(node.textContent?.replace(/\s+/g, " ") ?? "");
    }
  });
  observer.observe(document.body, { subtree: true, childList: true });
  return () => observer.disconnect();
});

test("an answer is heard once, from its first word to its last, when it is complete; an old one isn't", async () => {
  const answer = (arriving: boolean, ...figures: string[]) => (
    <>
      <HeardOnce since={Date.now() - 60_000}>Said a minute ago</HeardOnce>
      <HeardOnce arriving={arriving} since={Date.now() - 60_000}>
        <h3>Dubai Marina</h3>
        <p>What homes cost:</p>
        <table>
          <tbody>
            {figures.map((figure) => (
              <tr key={figure}>
                <th>{figure}</th>
                <td>AED</td>
              </tr>
            ))}
          </tbody>
        </table>
      </HeardOnce>
    </>
  );
  const screen = await render(answer(true));
  await screen.rerender(answer(true, "One"));
  await screen.rerender(answer(false, "One", "Two"));
  await vi.waitFor(() => expect(heard).toEqual(["Dubai Marina What homes cost: One AED Two AED"]));
});

test("among people what others add is heard, wherever the reader is, and nothing of what was there", async () => {
  const old = Array.from({ length: 50 }, (_, at) => `Old ${at}`);
  const row = (id: string) => (
    <p data-message={id} data-mine={id.startsWith("Own") || undefined} style={{ height: 200 }}>
      {id}
    </p>
  );
  const thread = (isOpening: boolean, ...ids: string[]) => (
    <div style={{ display: "grid", height: 400 }}>
      <MessageThread isTalk isOpening={isOpening} ids={ids} row={row} />
    </div>
  );
  // First what the device has kept, then what the House tells.
  const screen = await render(thread(true, ...old.slice(0, 10)));
  await screen.rerender(thread(false, ...old));
  const view = screen.getByRole("log").element();
  await vi.waitUntil(() => view.getAttribute("aria-busy") === "false");
  view.dispatchEvent(new WheelEvent("wheel", { deltaY: -100 }));
  view.scrollTop = 0;
  await screen.rerender(thread(false, ...old, "Own", "Hello"));
  await screen.rerender(thread(false, ...old, "Own", "Hello", "Are you there?"));
  await vi.waitFor(() => expect(heard).toEqual(["Hello", "Are you there?"]));
});

test("an answer waits for whoever was elsewhere or in another window, and is heard above an open dialog", async () => {
  const answer = (arriving: boolean) => (
    <div data-message="m1">
      <HeardOnce arriving={arriving} since={0} more="Which one is vacant?">
        Two homes
      </HeardOnce>
    </div>
  );
  const before = await render(answer(true));
  await before.unmount();
  const dialog = document.createElement("dialog");
  document.body.append(dialog);
  const close = openInTurn(dialog, null, false);
  const visibility = vi.spyOn(document, "visibilityState", "get").mockReturnValue("hidden");
  const after = await render(answer(false));
  await new Promise((passed) => setTimeout(passed, 200));
  expect(heard).toEqual([]);
  visibility.mockRestore();
  document.dispatchEvent(new Event("visibilitychange"));
  await vi.waitFor(() => expect(heard).toEqual(["Two homes Which one is vacant?"]));
  expect(dialog.textContent).toMatch(/^Two homes/);
  close();
  dialog.remove();
  await after.unmount();
  await render(answer(false));
  await new Promise((passed) => setTimeout(passed, 200));
  expect(heard).toHaveLength(1);
});

test("what is told as a dialog closes is heard in the page, by a region that stood there before", async () => {
  const dialog = document.createElement("dialog");
  document.body.append(dialog);
  const close = openInTurn(dialog, null, false);
  const told = readOutWords(() => "Harbour 1 is in your book.");
  await Promise.resolve();
  close();
  dialog.remove();
  expect(heard).toEqual([]);
  await told;
  await vi.waitFor(() => expect(heard).toEqual(["Harbour 1 is in your book."]));
  // Chromium says what a dialog has covered once more.
  document.body.append(dialog);
  openInTurn(dialog, null, false)();
  dialog.remove();
  expect(document.body.textContent).not.toContain("Harbour 1");
});
