import { expect, test, vi } from "vitest";
import { cdp } from "vitest/browser";
import { render } from "vitest-browser-react";
import "../styles/look.css";
import { AedValue } from "./AedValue";
import { StatusChip } from "./StatusChip";
import { WordButton } from "./WordButton";

test("a chip of an unknown tone is gold", async () => {
  const screen = await render(<StatusChip tone="violet">Offer</StatusChip>);
  await expect.element(screen.getByText("Offer")).toHaveStyle({ color: "#C9A961", borderColor: "#C9A96144" });
});

test("a number is an amount of dirhams, a text stands as it is", async () => {
  const screen = await render(
    <p>
      <AedValue v={5_000_000} /> <AedValue v="—" />
    </p>,
  );
  await expect.element(screen.getByRole("paragraph")).toHaveTextContent(/^AED 5,000,000 —$/);
});

test("a press on a translated word counts also if the word changes before the button is let go", async () => {
  const onClick = vi.fn();
  const screen = await render(<WordButton onClick={onClick}>ALERTS</WordButton>);
  const button = screen.getByRole("button").element();
  const translated = document.createElement("font");
  translated.append("HINWEISE");
  button.replaceChildren(translated);

  const frame = window.frameElement?.getBoundingClientRect();
  const { left, top, width, height } = button.getBoundingClientRect();
  const x = (frame?.left ?? 0) + left + width / 2;
  const y = (frame?.top ?? 0) + top + height / 2;
  const turnButton = (type: "mousePressed" | "mouseReleased") =>
    cdp().send("Input.dispatchMouseEvent", { type, x, y, button: "left", clickCount: 1 });
  await turnButton("mousePressed");
  button.replaceChildren("ALERTS 3");
  await turnButton("mouseReleased");
  await expect.poll(() => onClick).toHaveBeenCalledOnce();
});
