/*
 * Plays a live talk through the hook's callbacks while the selected thread changes, then reads
 * what each thread holds. The hook runs in a component that draws nothing and hands its callbacks
 * out through a module variable, so the test can call them directly. The order matters: a thread
 * is selected before "connecting", because that status fixes where the words go.
 */
import { expect, test } from "vitest";
import { render } from "vitest-browser-react";
import { createTerminalStore, selectThread } from "./terminalStore";
import { TerminalProvider } from "./useTerminal";
import { useVoiceLines } from "./useVoiceLines";

let lines: ReturnType<typeof useVoiceLines> | undefined;

function Talk() {
  lines = useVoiceLines();
  return null;
}

test("a talk is written down in the conversation in which it began, whatever the member looks at meanwhile", async () => {
  const store = createTerminalStore({ seat: { role: "client", clientId: "CL-7" } });
  const thread = { clientId: "CL-7", kind: "general", surface: "client-concierge", unread: 0, title: null } as const;
  store.change(() => ({ threads: ["TH-1", "TH-2"].map((id) => ({ ...thread, id })) }));
  await render(
    <TerminalProvider value={store}>
      <Talk />
    </TerminalProvider>,
  );
  const linesOf = (id: string) =>
    store
      .messagesOf(id)
      .all()
      .map(({ text }) => text);

  selectThread(store, "TH-1");
  lines?.onStatusChange("connecting");
  lines?.onTranscript({ who: "you", role: "user", text: "A villa" });
  selectThread(store, "TH-2");
  // Still lands in TH-1 and joins "A villa", since the words come from the same speaker right
  // after it.
  lines?.onTranscript({ who: "you", role: "user", text: "by the sea" });
  lines?.onMandateRecorded({ record: { id: "CM-9" } });
  expect(linesOf("TH-1")).toEqual([
    "A villa by the sea",
    "Sourcing mandate #CM-9 has been logged with the Real Estate Desk.",
  ]);
  expect(linesOf("TH-2")).toEqual([]);

  // Another talk begins a line of its own.
  selectThread(store, "TH-1");
  lines?.onStatusChange("connecting");
  lines?.onTranscript({ who: "you", role: "user", text: "Hello" });
  // The joined line and the mandate's were already there, so "Hello" is the third.
  expect(linesOf("TH-1")).toHaveLength(3);
});
