import { afterEach, expect, it, vi } from "vitest";
import { openProjectDesk } from "../../../corporate/drafts/projectDesk";
import { standInProjectHost } from "../../../corporate/drafts/standInProjectHost";
import { standInHouse } from "../../../session/standInHouse";
import { adoptThread } from "../../state/conciergeThreads";
import { createTerminalStore } from "../../state/terminalStore";
import { takeOfficeReply } from "../reply/officeReply";
import type { Turn } from "./conciergeTurn";
import { beginExchange } from "./exchange";
import { toTurnInput } from "./turnInput";

afterEach(() => void vi.unstubAllGlobals());

it("keeps with a reply which project it began, under the id that its first save brings", async () => {
  const sent = standInHouse({
    "POST /workspace/chat-turn": { conv_id: "c1", user_id: "user-1", reply_id: "reply-1" },
    "POST /corporate/project-draft": { id: "CP-7", status: "draft" },
  });
  const store = createTerminalStore({ seat: { role: "client", clientId: "CL-7" }, houseMode: "corporate" });
  const surface = "client-corporate-concierge";
  const id = adoptThread(store, surface, { id: "c1", title: "", last_ts: "" });
  // The cast lets the turn leave out fields such as flags, openPanel and the abort signals.
  const turn = {
    store,
    surface,
    isOffice: true,
    thread: { id, convId: "c1" },
    messages: store.messagesOf(id),
    input: toTurnInput("We need an ERP for three clinics"),
    written: "We need an ERP for three clinics",
    contents: { attachments: [], references: null },
    blueprint: openProjectDesk(standInProjectHost()),
  } as unknown as Turn;

  const exchange = beginExchange(turn);
  exchange.begin();
  // The text after the mark is a brief in JSON, and taking it starts the project on the desk.
  takeOfficeReply(turn, 'Noted.\n§BRIEF§{"title":"Clinics","objective":"An ERP"}', turn.blueprint.store.get());
  expect(await exchange.close("Noted.", false)).toEqual({});
  // The PATCH must be the last request: sent before the draft's POST had answered, it could not
  // carry CP-7.
  expect(sent.at(-1)).toMatchObject({
    route: "PATCH /workspace/chat-turn/reply-1",
    body: { assistant_text: "Noted.", context: { project: "CP-7" } },
  });
});
