import { afterEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { type StandInSocket, standInSockets } from "../dictation/socket/standInSocket";
import { TalkToQentButton } from "./TalkToQentButton";
import { voicePlace } from "./voicePlace";

afterEach(() => vi.unstubAllGlobals());

test("while a view covers the button, the way out of a talk stands there, and why it ended", async () => {
  const sockets = standInSockets();
  const view = (isCovered: boolean) => (
    <>
      <div inert={isCovered}>
        <TalkToQentButton iconOnly />
      </div>
      {isCovered ? <section ref={voicePlace.set} aria-label="Panel" /> : null}
    </>
  );
  const screen = await render(view(false));
  const panel = screen.getByRole("region", { name: "Panel" });
  const talk = screen.getByRole("button", { name: "Talk to the Qent" });
  await talk.click();
  // Covering comes after the press: the panel's ref sets `voicePlace`, and the running talk's
  // controls move there by portal, out of the inert part.
  await screen.rerender(view(true));
  await panel.getByRole("button", { name: "End live voice session" }).click();
  expect(sockets[0]?.closedWith).toBeDefined();
  await expect.element(panel).toBeEmptyDOMElement();

  await screen.rerender(view(false));
  await talk.click();
  await screen.rerender(view(true));
  // Status is "error" now, so the stored sentence alone keeps the controls in the panel.
  (sockets[1] as StandInSocket).breakOff(4404);
  await expect.element(panel.getByRole("alert")).toHaveTextContent(/^Live voice is currently disabled/);
  await screen.rerender(view(false));
  await expect.element(talk).toBeVisible();
});

test("whoever goes to the other desk no longer talks with the one before", async () => {
  const sockets = standInSockets();
  const screen = await render(<TalkToQentButton houseMode="real_estate" convId="CV-1" />);
  await screen.getByRole("button", { name: "Talk to the Qent" }).click();
  await screen.rerender(<TalkToQentButton houseMode="real_estate" convId="CV-2" />);
  // The session's effect depends on `houseMode` alone: CV-2 leaves the talk running, while
  // "corporate" runs the cleanup, which stops it.
  expect(sockets[0]?.closedWith).toBeUndefined();
  await screen.rerender(<TalkToQentButton houseMode="corporate" convId="CV-2" />);
  expect(sockets[0]?.closedWith).toBeDefined();
  await expect.element(screen.getByRole("button", { name: "Talk to the Qent" })).toBeVisible();
});
