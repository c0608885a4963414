/*
 * Follows one project desk through two conversations and checks which draft is at hand after each
 * switch. The hook stores a conversation's project on its thread and restores it on entry, so the
 * test alternates `open` with `showProject` and compares drafts by identity. The steps build on
 * each other: what one leaves on a thread is where the next begins.
 */
import { afterEach, expect, it, vi } from "vitest";
import { renderHook } from "vitest-browser-react";
import { createEmptyCorporateBrief } from "../../../corporate/brief/sanitizeCorporateBrief";
import { draftAsRead } from "../../../corporate/drafts/draftSaves";
import { openProjectDesk, showProject } from "../../../corporate/drafts/projectDesk";
import { standInProjectHost } from "../../../corporate/drafts/standInProjectHost";
import { standInHouse } from "../../../session/standInHouse";
import { adoptThread } from "../../state/conciergeThreads";
import { changeThread, createTerminalStore, currentThread, selectThread } from "../../state/terminalStore";
import { takeOfficeReply } from "../reply/officeReply";
import type { Turn } from "../turn/conciergeTurn";
import { toTurnInput } from "../turn/turnInput";
import { useConversationProject } from "./useConversationProject";

afterEach(() => void vi.unstubAllGlobals());

it("is kept while the member looks at another one beside it, until a reply goes on with that", async () => {
  standInHouse();
  const store = createTerminalStore({ seat: { role: "client", clientId: "CL-7" }, houseMode: "corporate" });
  const host = standInProjectHost();
  const desk = openProjectDesk(host);
  // The index makes the ids, CP-0 for Clinics and CP-1 for Flats. Reading both into `host.form`
  // lets the id in a message lead back to the same object.
  const [clinics, flats] = ["Clinics", "Flats"].map((title, at) =>
    draftAsRead(host.form, `CP-${at}`, { blueprint: createEmptyCorporateBrief({ title, objective: title }) }),
  );
  // The agent's message names the project, as after a reload; an empty string says there is none.
  // History must be "read", since the hook leaves a thread alone while it is "reading".
  const conversation = (id: string, project?: string) => {
    const thread = adoptThread(store, "client-corporate-concierge", { id, title: "", last_ts: "" });
    store.messagesOf(thread).append({ who: "client", text: "Hello" });
    store.messagesOf(thread).append({ who: "agent", text: "Good day.", project });
    changeThread(store, thread, { history: "read" });
    return thread;
  };
  const [own, other] = [conversation("c1", "CP-0"), conversation("c2", "")];
  const { rerender } = await renderHook(() => useConversationProject(store, desk, currentThread(store.get())));
  // The hook gets its thread as an argument, so selecting another one takes effect only with a new
  // render.
  const open = (thread: string) => {
    selectThread(store, thread);
    return rerender();
  };
  const atHand = () => desk.store.get().draft;

  await open(own);
  // Flats has an id and the thread has Clinics as its own, so it is merely looked at and the
  // thread keeps Clinics.
  showProject(desk, flats);
  await open(other);
  expect(atHand()).toBeNull();
  // This conversation has no project, so here the shown one is kept and returns later.
  showProject(desk, flats);
  await open(own);
  expect(atHand()).toBe(clinics);
  await open(other);
  expect(atHand()).toBe(flats);

  await open(own);
  showProject(desk, flats);
  // Closing the one beside it brings the thread's own project back.
  showProject(desk, null);
  expect(atHand()).toBe(clinics);

  showProject(desk, flats);
  const turn = { store, thread: { id: own, convId: "c1" }, blueprint: desk, input: toTurnInput("For AED 2m") } as Turn;
  // The reply carries a brief for Flats, which makes that the conversation's project in place of
  // Clinics.
  takeOfficeReply(turn, 'Noted.\n§BRIEF§{"title":"Flats","budget":"AED 2m"}', desk.store.get());
  await open(other);
  await open(own);
  expect(atHand()).toBe(flats);
  // Now the project closed is the thread's own, so null is kept and nothing returns.
  showProject(desk, null);
  await open(other);
  await open(own);
  expect(atHand()).toBeNull();

  // Where no reply has gone on with one, none comes back.
  for (const each of [flats, clinics, null]) showProject(desk, each);
  expect(atHand()).toBeNull();
});
