/*
 * Renders the console beneath a long list in a browser and checks the `shown` text that goes out
 * with the question, once for a view that fits and once for one that is cut.
 */
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { standInHouse } from "../../session/standInHouse";
import { createTerminalStore } from "../state/terminalStore";
import { TerminalProvider } from "../state/useTerminal";
import { TerminalConsole } from "./TerminalConsole";

test("the model reads a view also far from the window, of a long one whole lines, and that it goes on", async () => {
  const sent = standInHouse({ "POST /ai/stream": {} });
  const lines = Array.from({ length: 2000 }, (_, at) => `AED ${at + 10_000}`);
  const asked = () => sent.find(({ route }) => route === "POST /ai/stream")?.body.context;
  for (const [count, shown] of [
    [1000, lines.slice(0, 1000)],
    [2000, [...lines.slice(0, 1200), "(The view goes on.)"]],
  ] as const) {
    const view = await render(
      <TerminalProvider value={createTerminalStore()}>
        <main>
          {lines.slice(0, count).map((line) => (
            <div key={line} style={{ contentVisibility: "var(--zq-far-rows)" as "auto" }}>
              {line}
            </div>
          ))}
        </main>
        <TerminalConsole />
      </TerminalProvider>,
    );
    // Emptied between rounds, since `asked` takes the first match and would find the earlier
    // question.
    sent.length = 0;
    await page.getByRole("textbox", { name: /^Ask the House/ }).fill("What is the last one?");
    await userEvent.keyboard("{Enter}");
    await expect.poll(asked).toMatchObject({ shown: shown.join("\n") });
    await view.unmount();
  }
  vi.unstubAllGlobals();
});
