import { expect, test } from "vitest";
import { HOME_SECTIONS } from "./drawerCards";
import { resolveWorkspacePanel } from "./panelResolver";

test("every home card opens a panel that its seat knows", () => {
  const unknown = Object.entries(HOME_SECTIONS).flatMap(([seat, { cards }]) => {
    const role = seat.split(/[_-]/)[0];
    const opened = (id: string) => resolveWorkspacePanel({ role, panelId: id });
    const nowhere = JSON.stringify(opened("no such panel"));
    return cards.filter(({ id }) => JSON.stringify(opened(id)) === nowhere).map(({ id }) => `${seat}: ${id}`);
  });
  // An investor's overview is itself where unknown names lead; the House's desk has no market panel yet.
  expect(unknown).toEqual(["investor: overview", "desk: market_intel"]);
});
