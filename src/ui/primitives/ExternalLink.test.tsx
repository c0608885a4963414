import { afterEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { ExternalLink } from "./ExternalLink";

/** Whether a word runs from left to right. */
function isReadable(element: Element): boolean {
  const leftOf = (at: number) => {
    const letter = document.createRange();
    letter.setStart(element.firstChild ?? element, at);
    letter.setEnd(element.firstChild ?? element, at + 1);
    return letter.getBoundingClientRect().left;
  };
  return leftOf(0) < leftOf(1);
}

afterEach(() => vi.unstubAllGlobals());

test("an address that may not be opened is plain text", async () => {
  const screen = await render(<ExternalLink href="http://192.168.0.1/admin">Router</ExternalLink>);
  await expect.element(screen.getByText("Router")).not.toHaveAttribute("href");
});

test("words that name another host are followed by the real one", async () => {
  const screen = await render(
    <ExternalLink href="https://evil.example/login">
      https://<b>gate.house</b>.example/
    </ExternalLink>,
  );
  await expect
    .element(screen.getByRole("link"))
    .toHaveTextContent(/^https:\/\/gate\.house\.example\/ \(evil\.example\)$/);
});

test("words that are written backwards don't turn the host behind them", async () => {
  const screen = await render(<ExternalLink href="https://evil.example/">{"\u202eelpmaxe.esuoh.etag"}</ExternalLink>);
  expect(isReadable(screen.getByText("evil.example", { exact: true }).element())).toBe(true);
});

test("a click in a frame is handed to the parent page", async () => {
  const postMessage = vi.fn();
  vi.stubGlobal("parent", { postMessage });
  const screen = await render(<ExternalLink href="https://news.example">News</ExternalLink>);
  await screen.getByRole("link", { name: "News" }).click();
  expect(postMessage).toHaveBeenCalledExactlyOnceWith(
    { type: "ZORV_OPEN_EXTERNAL_URL", url: "https://news.example/" },
    "*",
  );
});
