/*
 * Drives the exit hook through a tiny header in the browser, with the logout mocked so that
 * leaving shows as a call count. One test holds the page by hand and tries both answers to the
 * question; the other writes kept text under three keys and checks which of them raise it.
 */
import { afterEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { roomWords } from "../../mandates/rooms/roomRequests";
import { conversationDraft } from "../../messaging/sending/sendMessage";
import { houseLogout } from "../../session/houseLogout";
import { changeKeptText } from "../../session/keptText/useKeptText";
import { holdPage } from "../../shell/leaveReasons";
import { CONCIERGE_DRAFT } from "../concierge/composer/conciergeDraft";
import { useExit } from "./useExit";

vi.mock("../../session/houseLogout", () => ({ houseLogout: vi.fn() }));
// The mock is shared by the whole module, and the tests count its calls from zero.
afterEach(() => vi.mocked(houseLogout).mockClear());

function Header() {
  const { exit, question } = useExit();
  return (
    <>
      <button type="button" onClick={exit}>
        EXIT
      </button>
      {question}
    </>
  );
}

test("EXIT asks first while the page holds something that would be lost", async () => {
  const screen = await render(<Header />);
  const exit = screen.getByRole("button", { name: "EXIT" });
  const release = holdPage("A PDF is on its way into the vault");
  await exit.click();
  await screen.getByRole("button", { name: "Stay" }).click();
  // Staying ended nothing but the question, so the second click has to raise it again.
  await exit.click();
  await expect.element(screen.getByRole("alertdialog")).toBeVisible();
  expect(houseLogout).not.toHaveBeenCalled();
  await screen.getByRole("button", { name: "Exit and lose it" }).click();
  expect(houseLogout).toHaveBeenCalledOnce();

  // With the hold released the same click leaves unasked, which makes this the second call.
  release();
  await exit.click();
  await vi.waitFor(() => expect(houseLogout).toHaveBeenCalledTimes(2));
});

test.each([
  [conversationDraft("c1"), true],
  [roomWords("DR-1"), true],
  [CONCIERGE_DRAFT, false],
])(
  "what is written under %j is asked about: %j, and once it is sent or emptied, nothing is",
  async (draft, isAsked) => {
    const screen = await render(<Header />);
    const exit = screen.getByRole("button", { name: "EXIT" });
    changeKeptText(draft, "Dear Omar");
    await exit.click();
    if (isAsked) {
      await screen.getByRole("button", { name: "Stay" }).click();
      expect(houseLogout).not.toHaveBeenCalled();
    } else await vi.waitFor(() => expect(houseLogout).toHaveBeenCalledOnce());
    // Where no question came, the logout has been called once already; without this reset the last
    // assertion would count two.
    vi.mocked(houseLogout).mockClear();

    changeKeptText(draft, "");
    await exit.click();
    await vi.waitFor(() => expect(houseLogout).toHaveBeenCalledOnce());
  },
);
