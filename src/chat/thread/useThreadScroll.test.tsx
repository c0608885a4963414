/*
 * Puts threads of known heights into a real page, lets them grow, shrink or scroll, and compares
 * where things stand with the pixels that follow from those heights. The first tests give the hook
 * a bare box 200 pixels high, where only the end can be held. The later ones draw rows through
 * MessageThread in a window 400 pixels high, where a question, its reply and a paragraph being
 * read have places of their own.
 */
import { afterEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { MessageThread } from "./MessageThread";
import { useThreadScroll } from "./useThreadScroll";

// The clock and CSS.supports belong to the whole page, so a mock left behind would decide the next
// test as well.
afterEach(() => void vi.restoreAllMocks());

/**
 * Has no rows, so the id of a question finds none and the thread falls back to its end, at height
 * − 200.
 */
function Thread({ height, own }: { height: number; own?: string }) {
  const { scroller, content } = useThreadScroll({ own });
  return (
    <div ref={scroller} data-testid="thread" style={{ height: 200, overflow: "auto" }}>
      <div ref={content} style={{ height }} />
    </div>
  );
}

test("the newest message stays in sight while the thread grows at any moment, until the member scrolls up; writing leads back", async () => {
  const screen = await render(<Thread height={400} />);
  const view = screen.getByTestId("thread").element();
  const content = view.firstElementChild as HTMLElement;
  const isAtEnd = (height: number) => view.scrollHeight === height && view.scrollTop === height - view.clientHeight;
  await vi.waitUntil(() => isAtEnd(400));
  // Grows between the scrolling and the event that tells of it.
  const growAgain = () => {
    content.style.height = "1500px";
  };
  // Capturing runs ahead of the thread's own listener, which then finds scrollTop at 400 and the
  // end at 1300. It must take that for growth, or it would let go of the end.
  view.addEventListener("scroll", growAgain, { once: true, capture: true });
  await screen.rerender(<Thread height={600} />);
  await vi.waitUntil(() => isAtEnd(1500));
  // Rows turn out shorter than was thought, and others come at the same moment.
  content.style.height = "500px";
  // Reading scrollTop makes the browser lay out the 500 pixels and lead back from 1300 to 300;
  // otherwise it would only see 900.
  expect(view.scrollTop).toBe(300);
  content.style.height = "900px";
  await vi.waitUntil(() => isAtEnd(900));

  // No wheel tells of this, as with a scrollbar: 300 is less than both the last place and the end,
  // 700, and too far from the end to follow it.
  view.scrollTop = 300;
  await new Promise((resolve) => view.addEventListener("scroll", resolve, { once: true }));
  await screen.rerender(<Thread height={1800} />);
  await new Promise(requestAnimationFrame);
  expect(view.scrollTop).toBe(300);
  await screen.rerender(<Thread height={1900} own="m2" />);
  await vi.waitUntil(() => isAtEnd(1900));
});

test("a member who scrolls up while older messages arrive above keeps their place", async () => {
  const screen = await render(<Thread height={400} />);
  const view = screen.getByTestId("thread").element();
  const content = view.firstElementChild as HTMLElement;
  await vi.waitUntil(() => view.scrollTop === 200);
  // However slow the machine is, the hand is at the wheel until the clock says otherwise.
  const clock = vi.spyOn(performance, "now").mockReturnValue(100_000);
  view.dispatchEvent(new WheelEvent("wheel", { deltaY: -100 }));
  view.scrollTop = 100;
  // Lies outside the observed content, so no resize is reported. Once shifted to 1100, between the
  // old place 200 and the new end 1200, the thread would seem merely to have grown if the wheel
  // hadn't been noted.
  content.insertAdjacentHTML("beforebegin", '<div style="height: 1000px"></div>');
  await new Promise((resolve) => view.addEventListener("scroll", resolve, { once: true }));
  // More of them come when the hand has long left the wheel.
  clock.mockReturnValue(Number.POSITIVE_INFINITY);
  content.insertAdjacentHTML("beforebegin", '<div style="height: 1000px"></div>');
  view.dispatchEvent(new Event("scroll"));
  content.style.height = "500px";
  await new Promise(requestAnimationFrame);
  await new Promise(requestAnimationFrame);
  expect(view.scrollTop).toBe(2100);
});

test("who turns the tablet round still sees the newest message, wherever the new lines have shifted the thread", async () => {
  const screen = await render(<Thread height={1500} />);
  const view = screen.getByTestId("thread").element() as HTMLElement;
  await vi.waitUntil(() => view.scrollTop === 1300);
  view.style.width = "300px";
  // Stands for the browser's shift. Because the width has changed, it isn't taken for scrolling;
  // at the old width, 900 would release the end.
  view.scrollTop = 900;
  await vi.waitUntil(() => view.scrollTop === 1300);
});

function Talk({ rows, arriving }: { rows: Record<string, number>; arriving?: string }) {
  const ids = Object.keys(rows);
  // Another function with each drawing: a group whose ids stay the same is drawn again only if
  // `row` differs, and new heights would not show.
  const row = (id: string) => <div key={id} data-message={id} style={{ height: rows[id] }} />;
  return (
    <div style={{ display: "grid", height: 400 }}>
      <MessageThread ids={ids} newestOwn={ids.findLast((id) => id.startsWith("own"))} arriving={arriving} row={row} />
    </div>
  );
}

async function openTalk(rows: Record<string, number>, arriving?: string) {
  const screen = await render(<Talk rows={rows} arriving={arriving} />);
  const view = screen.getByRole("log").element();
  /** Shows the conversation as it is now; answers where a message stands in the window. */
  const show = async (now: Record<string, number>, arriving?: string) => {
    await screen.rerender(<Talk rows={now} arriving={arriving} />);
    for (let frames = 0; frames < 3; frames += 1) await new Promise(requestAnimationFrame);
    return (id: string) => {
      const message = view.querySelector(`[data-message="${id}"]`)?.getBoundingClientRect().top ?? Number.NaN;
      return Math.round(message - view.getBoundingClientRect().top);
    };
  };
  return { view, show };
}

test("what was just asked stays in sight, above the beginning of its reply, also after one that was cut short", async () => {
  const before = { own1: 40, reply1: 900 };
  const { show } = await openTalk(before);
  for (const [length, shortened] of [
    [60, 60],
    [2000, 2000],
    // It breaks off, and what stood below its words goes.
    [2000, 90],
  ] as const) {
    const asked = { ...before, own2: 40 };
    expect((await show(asked))("own2")).toBe(24);
    for (const height of [20, length]) {
      const placeOf = await show({ ...asked, reply2: height }, "reply2");
      // CLEAR puts the question at 24; its 40 pixels and a gap of 24 bring the reply to 88,
      // whatever its height.
      expect([placeOf("own2"), placeOf("reply2")]).toEqual([24, 88]);
    }
    const placeOf = await show({ ...asked, reply2: shortened });
    expect(placeOf("own2")).toBe(24);
    const next = { ...asked, reply2: shortened, own3: 40 };
    expect((await show({ ...next, reply3: 50 }, "reply3"))("own3")).toBe(24);
    // Leads back to own1, so that own2 counts as a new question in the next round.
    await show(before);
  }
});

test("a long conversation that comes on screen together with a question shows it", async () => {
  const before = Object.fromEntries(Array.from({ length: 20 }, (_, at) => [`reply${at}`, 200]));
  // These 22 messages make one group, so the question is drawn from the start. The arriving reply
  // makes the stage "asked" at once, which gives the room needed to bring the question to the top.
  const asked = { ...before, own: 40, reply: 20 };
  const { view, show } = await openTalk(asked, "reply");
  expect((await show(asked, "reply"))("own")).toBe(24);
  // What isn't drawn has a place, too.
  expect(view.querySelector('[data-message="own"]')?.checkVisibility({ contentVisibilityAuto: true })).toBe(true);
});

test("a long question leaves its reply half of the window", async () => {
  const { show } = await openTalk({ reply0: 500 });
  // Half of the window and CLEAR make 200 + 24 = 224. The question's own top lies far higher up,
  // and the place further down the thread wins.
  expect((await show({ reply0: 500, own1: 3000, reply1: 20 }, "reply1"))("reply1")).toBe(224);
});

test("who scrolls to the end follows the words there, and the cards that come after them push nothing away", async () => {
  const { view, show } = await openTalk({ own0: 40, reply0: 500 });
  const asked = { own0: 40, reply0: 500, own1: 40 };
  await show({ ...asked, reply1: 1000 }, "reply1");
  view.scrollTop = view.scrollHeight;
  await new Promise((resolve) => view.addEventListener("scroll", resolve, { once: true }));
  // The scroll itself counts as the hand, and for 250 ms after it nothing else moves the thread.
  await new Promise((resolve) => setTimeout(resolve, 300));
  const isAtEnd = () => view.scrollTop + view.clientHeight === view.scrollHeight;
  await show({ ...asked, reply1: 1300 }, "reply1");
  expect(isAtEnd()).toBe(true);
  // Its last words come as it ends.
  const before = (await show({ ...asked, reply1: 1340 }))("reply1");
  expect(isAtEnd()).toBe(true);
  // No words arrive now and the newest message is the same, so the 460 new pixels go below the
  // window.
  expect((await show({ ...asked, reply1: 1800 }))("reply1")).toBe(before);
});

test.each([true, false])(
  "what is being read stays there, whatever grows above it and however wide the thread becomes (a browser that sees to it: %s)",
  async (isHeld) => {
    if (!isHeld) vi.spyOn(CSS, "supports").mockReturnValue(false);
    const words = "The villa lies by the sea and has a garden. ".repeat(40);
    const newer = Array.from({ length: 24 }, (_, at) => `reply${at}`);
    let now = { width: 500, older: [] as readonly string[], cards: {} as Record<string, number> };
    const draw = () => (
      <div style={{ display: "grid", width: now.width, height: 400, font: "14px monospace" }}>
        <MessageThread
          ids={[...now.older, ...newer]}
          row={(id) => (
            <div data-message={id}>
              <p>{words}</p>
              <div style={{ height: now.cards[id] }} />
            </div>
          )}
        />
      </div>
    );
    const screen = await render(draw());
    const view = screen.getByRole("log").element() as HTMLElement;
    // With the browser's anchoring left on, it and the thread would both make up for the same
    // growth.
    if (!isHeld) view.style.overflowAnchor = "none";
    const read = view.querySelector('[data-message="reply20"] p') as Element;
    const placeOf = () => read.getBoundingClientRect().top - view.getBoundingClientRect().top;
    let place = placeOf();
    // Each pair is a change and how far the hand scrolls with it. The first leaves the paragraph
    // 10 pixels below the upper edge, and the two scrolls of −20 bring it to 30 and then 50;
    // growth and width must add nothing.
    for (const [change, scrolled] of [
      [{}, placeOf() - 10],
      [{ cards: { reply3: 900 } }, 0],
      // The hand goes on meanwhile.
      [{ cards: { reply3: 900, reply4: 900 } }, -20],
      [{ older: ["older1", "older2"] }, -20],
      [{ width: 900 }, 0],
      [{ width: 300 }, 0],
      [{ width: 700 }, 0],
    ] as const) {
      now = { ...now, ...change };
      if ("width" in change) {
        // On its way there the thread is shorter still, and the browser leads back to that end.
        (view.parentElement as HTMLElement).style.width = "1200px";
        expect(view.scrollTop).toBeGreaterThan(0);
      }
      await screen.rerender(draw());
      if (scrolled) view.dispatchEvent(new WheelEvent("wheel", { deltaY: scrolled }));
      // Where the thread makes up for growth itself, it measures the part's place in the thread,
      // not in the window, so these pixels aren't mistaken for growth and undone.
      view.scrollTop += scrolled;
      place -= scrolled;
      for (let frames = 0; frames < 3; frames += 1) await new Promise(requestAnimationFrame);
      expect(Math.abs(placeOf() - place), JSON.stringify(change)).toBeLessThan(2);
    }
  },
);
