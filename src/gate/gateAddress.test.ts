import { expect, test } from "vitest";
import { firstScreen, readGateAddress } from "./gateAddress";
import { nextGateState, openGate } from "./gateState";

test.each([
  ["", "entry"],
  ["?invite=i&reveal=r&confirm_request=c", "reveal"],
  ["?invite=i&confirm_request=c", "confirm_request"],
  ["?invite=i&magic=m", "invite"],
  ["?magic=m&view=recover", "enter"],
  ["?reset=r", "enter"],
  ["?declined=1&view=request", "enter"],
  ["?declined=yes", "entry"],
  ["?view=request", "request"],
  ["?view=enter", "entry"],
])("%s opens %s", (query, screen) => {
  expect(firstScreen(readGateAddress(query))).toBe(screen);
});

test("a mailed sign-in link isn't sent again when the member comes back to the screen", () => {
  const opened = openGate(readGateAddress("?magic=m"), null);
  expect(opened).toMatchObject({ screen: "enter", magic: "m" });
  const away = nextGateState(opened, { type: "unreachable" });
  expect(nextGateState(away, { type: "go", screen: away.retry })).toMatchObject({ screen: "enter", magic: "" });
});
