/*
 * Checks the two ways a line from the panel can take: a receipt that the panel brings along is
 * written straight into the thread, anything else goes to `send` with a title and an excerpt.
 * `open` builds a real store with a current thread, without which the command would return false,
 * and puts a spy in place of `send`.
 */
import { expect, test, vi } from "vitest";
import { ensureGeneralThreads } from "../../state/conciergeThreads";
import { changeConcierge, createTerminalStore, currentThread } from "../../state/terminalStore";
import { toTurnInput } from "../turn/turnInput";
import { panelChatCommand } from "./panelChatCommand";

type Options = NonNullable<Parameters<ReturnType<typeof panelChatCommand>>[1]>;
const panelContext = { panelTitle: "Notes", detailTitle: "Villa 12", contextPrefix: "Two notes." };

function open() {
  const store = createTerminalStore({ seat: { role: "client", clientId: "CL-9" } });
  ensureGeneralThreads(store, "CL-9");
  const send = vi.fn(() => true);
  const say = (text: string, options: object) => panelChatCommand(store, send)(text, options as Options);
  // Reads the thread anew at each call, since messages join it after `open` has returned.
  const said = () =>
    store
      .messagesOf(currentThread(store.get())?.id ?? "")
      .all()
      .map(({ text }) => text);
  return { store, send, say, said };
}

test("what the panel has answered itself joins the conversation without asking the model", () => {
  const { send, say, said } = open();
  say("only villas", { panelContext, localReceipt: "3 villas shown." });
  expect(said()).toEqual(["only villas", "3 villas shown."]);
  expect(send).not.toHaveBeenCalled();
});

test("anything else is asked with what the panel shows", () => {
  const { store, send, say } = open();
  const context = { kind: "vault" as const, name: "Deed", title: "Deed", excerpt: "Plot 12." };
  changeConcierge(store, { panel: { ...store.get().concierge.panel, context } });
  say("Is it paid?", { panelContext });
  // "Villa 12" comes first, before the panel's "Notes" and the context's "Deed". The excerpt joins
  // prefix and document with a line break, and `contents` is undefined because `say` passes none.
  expect(send).toHaveBeenCalledWith(toTurnInput("Is it paid?"), undefined, {
    title: "Villa 12",
    excerpt: "Two notes.\nPlot 12.",
  });
});
