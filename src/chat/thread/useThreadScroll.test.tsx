import { afterEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { useThreadScroll } from "./useThreadScroll";

afterEach(() => void vi.restoreAllMocks());

function Thread({ height, own }: { height: number; own?: string }) {
  const { scroller, content } = useThreadScroll(own);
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
  view.addEventListener("scroll", growAgain, { once: true, capture: true });
  await screen.rerender(<Thread height={600} />);
  await vi.waitUntil(() => isAtEnd(1500));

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
  view.dispatchEvent(new WheelEvent("wheel", { deltaY: -100 }));
  view.scrollTop = 100;
  content.insertAdjacentHTML("beforebegin", '<div style="height: 1000px"></div>');
  await new Promise((resolve) => view.addEventListener("scroll", resolve, { once: true }));
  // More of them come when the hand has long left the wheel.
  vi.spyOn(performance, "now").mockReturnValue(Number.POSITIVE_INFINITY);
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
  view.scrollTop = 900;
  await vi.waitUntil(() => view.scrollTop === 1300);
});
