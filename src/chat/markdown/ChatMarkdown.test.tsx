import { afterEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { ChatMarkdown } from "./ChatMarkdown";
import { scrollChatToText } from "./scrollChatToText";

afterEach(() => vi.restoreAllMocks());

test("nothing that a model writes becomes markup", async () => {
  const hostile = '<img src=x onerror="alert(1)"> <b>x</b> &lt;';
  const text = [hostile, `# ${hostile}`, `- **${hostile}**`, `| ${hostile} |`, `\`\`\`\n${hostile}`].join("\n");
  const { container } = await render(<ChatMarkdown text={text} />);
  expect(container.querySelector("img, b")).toBeNull();
  expect(container.textContent?.split(hostile)).toHaveLength(6);
});

test("links are live in every block, and only those that may be opened", async () => {
  const text = `**[Deed](https://site.example/deed)**\n\n| *https://site.example/a_b*, [Router](https://192.168.0.1/) |`;
  const screen = await render(<ChatMarkdown text={text} />);
  const links = screen.container.querySelectorAll("a[href]");
  expect([...links].map((link) => link.getAttribute("href"))).toEqual([
    "https://site.example/deed",
    "https://site.example/a_b",
  ]);
  expect(links[0]).toHaveAttribute("rel", "noopener noreferrer");
  await expect.element(screen.getByText("Router")).not.toHaveAttribute("href");
});

test("a reply that arrives changes only the end of what is shown", async () => {
  const finished =
    "# Villas\n\nThree **fit**:\n- Frond K 14\n- Garden Homes 7\n\n| Home | AED |\n|---|---|\n| K 14 | 38m |\n\n";
  const arriving = "The *first* is the quietest.";
  const screen = await render(<ChatMarkdown text={finished} />);
  const changed = vi.fn<MutationCallback>();
  const blocks = [...(screen.container.firstElementChild?.children ?? [])];
  const watcher = new MutationObserver(changed);
  for (const block of blocks) watcher.observe(block, { subtree: true, childList: true, characterData: true });
  for (let length = 1; length <= arriving.length; length++) {
    await screen.rerender(<ChatMarkdown text={finished + arriving.slice(0, length)} />);
  }
  expect(blocks).toHaveLength(4);
  expect(watcher.takeRecords()).toEqual([]);
  expect(changed).not.toHaveBeenCalled();
  await expect.element(screen.getByText("The first is the quietest.")).toBeVisible();
  watcher.disconnect();
});

test("a word that is bold as far as it has come shows no signs, and all of them when it ends so", async () => {
  const screen = await render(<ChatMarkdown text="Two **vil" unfinished />);
  await expect.element(screen.getByRole("strong")).toHaveTextContent("vil");
  await screen.rerender(<ChatMarkdown text="Two **vil" />);
  expect(screen.container).toHaveTextContent("Two **vil");
});

test("a search leads to the last place that shows the text", async () => {
  const scrolled = vi.spyOn(Element.prototype, "scrollIntoView").mockReturnValue();
  const text = "Garden Homes 7 is the one with the larger garden";
  await render(<ChatMarkdown text={`${text}.\n\n- **Second:** ${text}, once more`} />);
  scrollChatToText("");
  scrollChatToText(`${text}, and words that stand nowhere`);
  await vi.waitFor(() => expect(scrolled).toHaveBeenCalledOnce());
  expect(scrolled.mock.contexts[0]).toHaveTextContent(`${text}, once more`);
});

test("an Arabic reply runs from the right, its code from the left", async () => {
  const text = "**1.** أهدؤها Frond K 14 وهي شاغرة.\n\n- خمس غرف نوم\n\n```\nref = 14\n```";
  const { container } = await render(<ChatMarkdown text={text} />);
  const directions = [...container.querySelectorAll("p, ul, pre")].map((block) => getComputedStyle(block).direction);
  expect(directions).toEqual(["rtl", "rtl", "ltr"]);
});
