import { expect, test } from "vitest";
import { refuseStrayDrops } from "./strayDrops";

test("a file or link dropped where nothing takes it isn't opened in the page's place, while words are the browser's matter", () => {
  refuseStrayDrops();
  const isLeftToBrowser = (kind: string, data: DataTransfer) =>
    document.body.dispatchEvent(new DragEvent(kind, { bubbles: true, cancelable: true, dataTransfer: data }));
  const file = new DataTransfer();
  file.items.add(new File(["deed"], "deed.pdf"));
  const link = new DataTransfer();
  link.setData("text/uri-list", "https://example.com/");
  const words = new DataTransfer();
  words.setData("text/plain", "Villa 12");

  for (const taken of [file, link]) {
    expect(["dragover", "drop"].map((kind) => isLeftToBrowser(kind, taken))).toEqual([false, false]);
  }
  expect(["dragover", "drop"].map((kind) => isLeftToBrowser(kind, words))).toEqual([true, true]);
});
