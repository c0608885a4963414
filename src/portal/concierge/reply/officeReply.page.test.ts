/*
 * Checks in a browser page when a Private Office reply opens the blueprint, begins a project or is
 * refused one. Each case builds just the parts of a turn that takeOfficeReply reads, hands it a
 * raw reply, and then looks at the returned text, the blueprint store or the calls of the host's
 * show.
 */
import { afterEach, expect, it, vi } from "vitest";
import { page } from "vitest/browser";
import { corporateBooks, OWN_OFFICE } from "../../../corporate/books/corporateBooks";
import { createEmptyCorporateBrief } from "../../../corporate/brief/sanitizeCorporateBrief";
import { openProjectDesk } from "../../../corporate/drafts/projectDesk";
import { standInProjectHost } from "../../../corporate/drafts/standInProjectHost";
import { standInHouse } from "../../../session/standInHouse";
import { createTerminalStore } from "../../state/terminalStore";
import type { Turn } from "../turn/conciergeTurn";
import { readTurnFlags } from "../turn/turnFlags";
import { toTurnInput } from "../turn/turnInput";
import { takeOfficeReply } from "./officeReply";

afterEach(() => void vi.unstubAllGlobals());

const CARD = '§ASK§{"questions":[{"prompt":"When?","options":["May","June"]}]}§/ASK§';

// Each reply brings a brief and the member's words ask to build, so showing hangs on the width and
// the question alone: at 1280 the card with May and June is no hindrance, at 390 a card and a
// plain question both are.
it.each([
  ["on a desk", 1280, `Noted.\n${CARD}`, 1],
  ["on a phone", 390, "Here is your blueprint.", 1],
  ["on a phone", 390, `Noted.\n${CARD}`, 0],
  ["on a phone", 390, "What may it cost?", 0],
])("%s (%i) a reply's blueprint opens, unless it would lie over what that asks: %s", async (_, width, words, times) => {
  standInHouse();
  await page.viewport(width, 800);
  const show = vi.fn();
  const blueprint = openProjectDesk(standInProjectHost({ show }));
  const store = createTerminalStore({ seat: { role: "client", clientId: "CL-7" }, houseMode: "corporate" });
  // No flags are needed: with a brief in the reply, takeOfficeReply never reads them.
  const turn = { store, thread: { id: "TH-1" }, blueprint, input: toTurnInput("Build us an ERP") } as Turn;
  takeOfficeReply(turn, `§BRIEF§{"title":"ERP"}\n${words}`, blueprint.store.get());
  expect(show).toHaveBeenCalledTimes(times);
});

// The last column is what the member is told when the title is refused; null means that the
// project begins. " boats App" still meets the stored "Boats app", so case and outer spaces don't
// count.
it.each([
  ["of a submitted project", "submitted", null, " boats App", /MY PROJECTS/],
  ["of an accepted project", "accepted", null, "Boats app", /write to the Desk/],
  ["of another conversation's draft", "draft", null, "Boats app", /MY PROJECTS.* say what it is called\.$/],
  ["of a declined project", "declined", null, "Boats app", null],
  ["of what may be this conversation's own draft", "draft", undefined, "Boats app", null],
  ["that no project has", "draft", null, "Gym app", null],
  ["of a draft that waits beside the workspace", "draft", "workspace", "Boats app", /MY PROJECTS/],
] as const)("a reply begins no project under the title %s", async (_, status, draft, title, told) => {
  standInHouse({ "GET /corporate/mandates": { mandates: [{ id: "CP-1", title: "Boats app", status }] } });
  // The book is loaded beforehand because takeOfficeReply is synchronous and can't wait for it.
  await corporateBooks.mandates.refresh(OWN_OFFICE);
  await corporateBooks.mandates.read(OWN_OFFICE);
  const conversation = { stored: () => [], show: () => {}, insert: () => {} };
  const blueprint = openProjectDesk(standInProjectHost(draft === "workspace" ? { conversation } : {}));
  // With null the conversation is known to have no draft, with undefined that is still open, and
  // only null bars the title of a stored draft.
  if (draft !== "workspace") blueprint.store.change({ draft });
  const store = createTerminalStore({ seat: { role: "client", clientId: "CL-7" }, houseMode: "corporate" });
  const input = toTurnInput("Guests should also tip the crew, add that");
  const turn = { store, thread: { id: "TH-1" }, blueprint, input, flags: readTurnFlags(input, true) } as Turn;
  const { text } = takeOfficeReply(turn, `Added.\n§BRIEF§{"title":"${title}"}`, blueprint.store.get());
  expect(blueprint.store.get().blueprint?.title).toBe(told ? undefined : title);
  expect(text).toMatch(told ?? /^Added\.$/);
});

// Only the first words both ask for a panel and name the blueprint; the second merely name it, and
// the third name neither blueprint nor brief.
it.each([
  ["Show me the blueprint", 1],
  ["What does the blueprint say of training?", 0],
  ["Show me my messages", 0],
])("opens it as it stands for who asks to see it: %s", (words, times) => {
  const show = vi.fn();
  const blueprint = openProjectDesk(standInProjectHost({ show }));
  const input = toTurnInput(words);
  const turn = { blueprint, input, flags: readTurnFlags(input, true) } as Turn;
  takeOfficeReply(turn, "Certainly.", blueprint.store.get());
  // Nothing is shown yet, as the store holds no blueprint; the same call counts once there is one.
  expect(show).not.toHaveBeenCalled();
  blueprint.store.change({ blueprint: createEmptyCorporateBrief({ title: "ERP" }) });
  takeOfficeReply(turn, "Certainly.", blueprint.store.get());
  expect(show).toHaveBeenCalledTimes(times);
});
