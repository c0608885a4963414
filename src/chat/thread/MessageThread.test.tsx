import { expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { scrollChatToText } from "../markdown/scrollChatToText";
import { MessageThread } from "./MessageThread";

const messages = (name: string, count: number) => Array.from({ length: count }, (_, at) => `${name} ${at}`);
const heightOf = (id: string) => 30 + ((Number(id.split(" ").at(-1)) * 53) % 300);
const row = vi.fn((id: string) => <p style={{ height: heightOf(id), margin: 0 }}>{id}</p>);

/** The browser lays a group out when it comes near, and holds the place a moment later. */
async function settled() {
  for (let frames = 0; frames < 3; frames += 1) await new Promise(requestAnimationFrame);
}

function Thread({ ids }: { ids: readonly string[] }) {
  return (
    <div style={{ display: "grid", height: 600 }}>
      <MessageThread ids={ids} row={row} />
    </div>
  );
}

const allDrawn = (view: Element) => vi.waitUntil(() => view.getAttribute("aria-busy") === "false");

async function openThread(ids: readonly string[]) {
  const screen = await render(<Thread ids={ids} />);
  const view = screen.getByRole("log").element();
  await allDrawn(view);
  await vi.waitUntil(() => view.scrollTop > 0 && view.scrollTop === view.scrollHeight - view.clientHeight);
  return { screen, view };
}

/** The first message in sight, and where it stands. */
function reading(view: Element) {
  const top = view.getBoundingClientRect().top;
  const drawn = [...view.querySelectorAll("p")].filter((row) => row.checkVisibility({ contentVisibilityAuto: true }));
  const message = drawn.find((row) => row.getBoundingClientRect().top >= top);
  if (!message) throw new Error("Nothing is in sight");
  return { message, place: message.getBoundingClientRect().top };
}

test("a long thread comes on screen with its newest messages; the others follow without moving what the member reads", async () => {
  row.mockClear();
  const screen = await render(<Thread ids={messages("new", 300)} />);
  const view = screen.getByRole("log").element();
  expect(row.mock.calls.length).toBeLessThan(100);
  view.dispatchEvent(new WheelEvent("wheel", { deltaY: -100 }));
  view.scrollTop -= 700;
  await settled();
  const { message, place } = reading(view);
  await allDrawn(view);
  await settled();
  expect(message.getBoundingClientRect().top).toBeCloseTo(place, 0);
  expect(row).toHaveBeenCalledTimes(300);
});

test("older messages arrive above without moving or redrawing what the member reads", async () => {
  let ids = messages("new", 300);
  const { screen, view } = await openThread(ids);
  // Leaps to where nothing was drawn, and the very top: browsers don't hold these places by themselves.
  for (const place of [0.7, 0.5, 0.3, 0].map((part) => part * view.scrollHeight)) {
    view.dispatchEvent(new WheelEvent("wheel", { deltaY: -100 }));
    view.scrollTop = place;
    await settled();
    const before = reading(view);
    for (let page = 0; page < 3; page += 1) {
      row.mockClear();
      ids = [...messages(`${place} older ${page}`, 25), ...ids];
      await screen.rerender(<Thread ids={ids} />);
      expect(row).toHaveBeenCalledTimes(25);
      await settled();
      expect(before.message.getBoundingClientRect().top).toBeCloseTo(before.place, 0);
    }
  }
});

test("scrolling up through messages that were never drawn moves the thread as far as the hand does", async () => {
  const { screen, view } = await openThread(messages("new", 100));
  // One and the same message is followed all the way, so that what is out of place once stays so.
  const newest = screen.getByText("new 99", { exact: true }).element();
  let place = newest.getBoundingClientRect().top;
  while (view.scrollTop > 500) {
    view.dispatchEvent(new WheelEvent("wheel", { deltaY: -100 }));
    view.scrollTop -= 500;
    place += 500;
    await new Promise(requestAnimationFrame);
    await expect.poll(() => newest.getBoundingClientRect().top).toBeCloseTo(place, 0);
  }
});

test("a search leads to a message that was never drawn", async () => {
  const screen = await render(<Thread ids={messages("new", 300)} />);
  const view = screen.getByRole("log").element();
  await scrollChatToText("new 250");
  await scrollChatToText("new 130");
  const { top, height } = view.getBoundingClientRect();
  const offCentre = () => {
    const found = screen.getByText("new 130", { exact: true }).element().getBoundingClientRect();
    return Math.abs(found.top + found.height / 2 - top - height / 2);
  };
  await vi.waitUntil(() => offCentre() < 2);
  await settled();
  expect(offCentre()).toBeLessThan(2);
});
