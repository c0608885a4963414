/*
 * Sends made-up drag events through a page that holds a composer, a file box and a dialog within
 * the marked area, and a heading outside it. Two mocks tell who received the drop, and the events'
 * cancellation tells whether anybody claimed it.
 */
import { useRef } from "react";
import { expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { Dialog } from "../../ui/dialogs/Dialog";
import { FileBox } from "../../ui/fields/FileBox";
import { useDrops } from "./useDrops";

const onPage = vi.fn();
const inBox = vi.fn();

function Page() {
  const composer = useRef<HTMLParagraphElement>(null);
  const isHeld = useDrops(onPage, composer);
  return (
    <>
      <p>The page's head</p>
      <div data-takes-drops>
        <p ref={composer}>{isHeld ? "Drop it here" : "The conversation"}</p>
        <FileBox label="Receipt" onFiles={inBox} />
        <Dialog label="News">
          <p>Words of a dialog</p>
        </Dialog>
      </div>
    </>
  );
}

test("the conversation takes what is dropped on it, but not on a file box, a dialog or beside it", async () => {
  const screen = await render(<Page />);
  /** Holds a file over an element and drops it; answers whether it is left to others. */
  const drop = (target: Element) => {
    const dataTransfer = new DataTransfer();
    dataTransfer.items.add(new File(["receipt"], "receipt.pdf"));
    const send = (kind: string) =>
      target.dispatchEvent(new DragEvent(kind, { bubbles: true, cancelable: true, dataTransfer }));
    // `dispatchEvent` gives false once a listener has cancelled the event, so false here means
    // that both the hold and the drop were claimed. Both are sent before `some` looks at them.
    return [send("dragover"), send("drop")].some(Boolean);
  };
  const conversation = screen.getByText("The conversation");
  const box = screen.getByLabelText("Receipt", { exact: true }).element();

  expect(drop(conversation.element())).toBe(false);
  expect(onPage).toHaveBeenCalledOnce();
  expect(drop(box)).toBe(false);
  for (const other of ["Words of a dialog", "The page's head"]) {
    expect(drop(screen.getByText(other).element())).toBe(true);
  }
  // Still the one call from the first drop.
  expect(onPage).toHaveBeenCalledOnce();
  expect(inBox).toHaveBeenCalledOnce();
  // The paragraph shows these words only while nothing is held, so the drops have also reset that
  // state.
  await expect.element(conversation).toBeInTheDocument();
});
