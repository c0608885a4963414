/*
 * Shows PDFs, built in memory or fetched as samples, in a frame of 600 by 500 pixels and checks
 * what the browser makes of them. `show` only renders, while `open` also waits for the first page,
 * so documents that are locked or can't be shown go through `show`. Pages are found by their
 * accessible name and their pictures by the canvas inside. Pictures, words and links come
 * asynchronously, which is why their arrival is polled before anything is measured.
 */
import { PDFDocument, PDFName, PDFString, StandardFonts } from "pdf-lib";
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { PdfFrame } from "./PdfFrame";

const show = (content: Blob, inputs: object = {}) =>
  render(
    <div style={{ width: 600, height: 500 }}>
      <PdfFrame title="Title deed" content={content} {...inputs} />
    </div>,
  );

/** Shows a document that opens by itself. */
async function open(content: Blob) {
  await show(content);
  await expect.element(pageNo(1)).toBeVisible();
}

const sample = async (name: string) => (await fetch(new URL(`./samples/${name}.pdf`, import.meta.url))).blob();

/** Every page says its number; every other one lies on its side. */
async function deed(pages: number, change?: (pdf: PDFDocument) => void): Promise<Blob> {
  // Odd pages are 300 by 400 points and even ones 400 by 300, with the words starting 20 points
  // from the left. `change` runs when all pages exist, so it may refer to any of them.
  const pdf = await PDFDocument.create();
  const font = await pdf.embedFont(StandardFonts.Helvetica);
  for (let at = 1; at <= pages; at += 1) {
    pdf.addPage(at % 2 ? [300, 400] : [400, 300]).drawText(`Clause ${at}`, { x: 20, y: 150, size: 20, font });
  }
  change?.(pdf);
  return new Blob([new Uint8Array(await pdf.save())]);
}

/**
 * A name matches by part of it, and the closing "of" keeps page 4 apart from page 40.
 */
const pageNo = (number: number) => page.getByRole("region", { name: `Page ${number} of` });
const pictureOf = (number: number) => pageNo(number).element().querySelector("canvas");
const view = () => page.getByRole("region", { name: "Title deed" }).element();

test("each page fills the width, is drawn only while it is near, and can be found from the start", async () => {
  await open(await deed(40));
  await expect.poll(() => pictureOf(1)?.clientWidth).toBe(view().clientWidth);
  expect(pageNo(2).element().clientWidth).toBe(view().clientWidth);
  // Words are written two pages at a time with a pause of 40 ms, so the fortieth page has its own
  // after 20 rounds, while it is still too far away for a picture.
  await expect.element(pageNo(40)).toHaveTextContent("Clause 40");
  expect(pictureOf(40)).toBeNull();

  view().scrollTop = view().scrollHeight;
  await expect.poll(() => pictureOf(40)).not.toBeNull();
  expect(pictureOf(1)).toBeNull();
  // Near means up to one view above or below, about 1500 pixels in all, and at this width pages
  // are about 800 and 450 high. That makes a handful of pictures, not 40.
  expect(document.querySelectorAll("canvas[width]").length).toBeLessThan(10);
});

test("a zoom keeps in sight what the member reads, and the words above their picture", async () => {
  await open(await deed(9));
  // Writing goes from the first page on, so once the ninth has its words the turn of the fifth has
  // come too.
  await expect.element(pageNo(9)).toHaveTextContent("Clause 9");
  const words = pageNo(5).getByText("Clause 5").element();
  words.scrollIntoView({ block: "center" });
  // Scroll events are sent before a frame's callbacks run, so the new position has been told by
  // the time the zoom starts.
  await new Promise(requestAnimationFrame);
  // How far the words' middle lies below the frame's middle, in pixels: about 0 after the centring
  // above, negative when higher.
  const middle = () => {
    const { top, bottom } = words.getBoundingClientRect();
    const frame = view().getBoundingClientRect();
    return (top + bottom) / 2 - (frame.top + frame.bottom) / 2;
  };
  // The keys are heard by the element around the view, so the focus must be inside it. `=` is then
  // pressed three times with Control held down.
  view().focus();
  await userEvent.keyboard("{Control>}==={/Control}");
  await expect.element(page.getByRole("button", { name: "Current zoom level" })).toHaveTextContent("175%");
  expect(Math.abs(middle())).toBeLessThan(10);
  const { left, width } = words.getBoundingClientRect();
  const sheet = pageNo(5).element().getBoundingClientRect();
  // Shares of the page's width hold at any zoom. Page 5 is odd, thus 300 points wide: the words
  // start at 20 / 300, within 0.005, and take up about 78 / 300, within 0.05.
  expect((left - sheet.left) / sheet.width).toBeCloseTo(20 / 300, 2);
  expect(width / sheet.width).toBeCloseTo(78 / 300, 1);
  await page.getByRole("button", { name: "Reset zoom to fit" }).click();
  expect(Math.abs(middle())).toBeLessThan(10);
});

test("links lead to safe addresses and to other pages, and nowhere else", async () => {
  const link = (target: object) => ({ Type: "Annot", Subtype: "Link", Rect: [20, 300, 200, 320], ...target });
  const address = (uri: string) => link({ A: { S: "URI", URI: PDFString.of(uri) } });
  const content = await deed(8, (pdf) => {
    // Only the first and the last of these may appear. The queries below each expect a single
    // match on page 1, so one more link or button would fail them.
    const links = [
      address("https://example.com/register"),
      address("javascript:alert(1)"),
      address("http://localhost/admin"),
      link({ A: { S: "JavaScript", JS: PDFString.of("app.alert(1)") } }),
      link({ Rect: [20, 200, 200, 220], Dest: [pdf.getPage(6).ref, "Fit"] }),
    ];
    pdf.getPage(0).node.set(PDFName.of("Annots"), pdf.context.obj(links));
  });
  await open(content);
  await expect.element(pageNo(1).getByRole("link")).toHaveAttribute("href", "https://example.com/register");
  await pageNo(1).getByRole("button").click();
  await expect.poll(() => pictureOf(7)).not.toBeNull();
});

test("scans in the formats of archives, and letters told by a character map, aren't blank", async () => {
  await open(await sample("scans"));
  for (const number of [1, 2, 3]) {
    pageNo(number).element().scrollIntoView();
    await expect.poll(() => pictureOf(number)).not.toBeNull();
    const picture = pictureOf(number);
    // Without a picture or context `data` is empty and the share becomes 0 / 0, which is NaN and
    // fails either expectation.
    const { data = [] } = picture?.getContext("2d")?.getImageData(0, 0, picture.width, picture.height) ?? {};
    // Each pixel has four values, of which every fourth from 0 on is its red. Dark ones are
    // counted and divided by the number of pixels.
    const dark = data.filter((value, at) => at % 4 === 0 && value < 100).length / (data.length / 4);
    // The lower half of the scans is black.
    if (number < 3) expect(dark).toBeCloseTo(0.5, 1);
    else expect(dark).toBeGreaterThan(0.005);
  }
});

test("a locked document asks for its password until it is the right one, and then has the focus", async () => {
  await show(await sample("locked"));
  const password = page.getByLabelText("Password of the document");
  await expect.element(password).toHaveFocus();
  await userEvent.keyboard("guess{Enter}");
  await expect.element(page.getByText("That isn't the document's password. Please try again.")).toBeVisible();
  await expect.element(password).toHaveFocus();
  await userEvent.keyboard("lantern{Enter}");
  await expect.element(pageNo(1)).toHaveTextContent("For Layla alone");
  // The password field that held the focus is gone by now, so the focus must have been moved to
  // the scrolling view.
  expect(document.activeElement).toBe(view());
});

test("what can't be shown says so, and offers the file to those who may have it", async () => {
  const onSave = vi.fn();
  // The blob's type plays no part in the expected message, which speaks of a damaged PDF.
  const damaged = await show(new Blob(["<script>alert(1)</script>"], { type: "text/html" }), { onSave });
  await expect.element(page.getByRole("alert")).toHaveTextContent("This PDF is damaged and can't be shown.");
  await page.getByRole("button", { name: "Save the PDF" }).click();
  expect(onSave).toHaveBeenCalledOnce();
  // Otherwise the first frame's alert and button would still be there for the queries below.
  await damaged.unmount();
  await show(new Blob([]));
  await expect.element(page.getByRole("alert")).toHaveTextContent("This PDF is empty.");
  await expect.element(page.getByRole("button")).not.toBeInTheDocument();
});
