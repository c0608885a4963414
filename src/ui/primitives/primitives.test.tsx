import { expect, test } from "vitest";
import { render } from "vitest-browser-react";
import { AedValue } from "./AedValue";
import { StatusChip } from "./StatusChip";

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
