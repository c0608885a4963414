import { expect, test } from "vitest";
import { renderHook } from "vitest-browser-react";
import { useDrawerOpenFlag } from "./drawerFlag";

test("the page is marked while a view has its drawer open", async () => {
  const root = document.documentElement;
  const view = await renderHook((open?: boolean) => useDrawerOpenFlag(open ?? true));
  expect(root).toHaveAttribute("data-zq-drawer", "open");
  await view.rerender(false);
  expect(root).not.toHaveAttribute("data-zq-drawer");
  await view.rerender(true);
  await view.unmount();
  expect(root).not.toHaveAttribute("data-zq-drawer");
});
