/*
 * Runs the member's chat code in a test without its views, against a House that listens on a local
 * port. Opening signs in once and replaces the page globals and `fetch`, and what it returns works
 * through those replacements until `close` takes them away. `converse` starts a fresh store and
 * conversation for each call, sends its texts in turn and reports what the last one caused.
 * `order` does the like for the calendar's own concierge, which may stop to ask a question. Await
 * one call before the next, and call `close` last.
 */
import { vi } from "vitest";
import { readHomeWish } from "../../src/chat/intents/homeWish";
import { openProjectDesk } from "../../src/corporate/drafts/projectDesk";
import { standInProjectHost } from "../../src/corporate/drafts/standInProjectHost";
import {
  clearInstructionReply,
  followCalendar,
  instructionRun,
  runCalendarConcierge,
} from "../../src/market/calendar/instruction/calendarConcierge";
import { openConciergePanel } from "../../src/portal/concierge/state/openPanelRequests";
import { sendConciergeTurn } from "../../src/portal/concierge/turn/sendConciergeTurn";
import { toTurnInput } from "../../src/portal/concierge/turn/turnInput";
import { PANEL_KEYS } from "../../src/portal/places";
import { newConciergeThread } from "../../src/portal/state/conciergeThreads";
import { createTerminalStore, currentThread } from "../../src/portal/state/terminalStore";
import type { HouseMode } from "../../src/session/houseMode";
import { clearAllClientSessionCaches } from "../../src/session/sessionCaches";
import { API_BASE_URL } from "../../src/shell/apiAddresses";
import { createChatCapabilities } from "../../src/workspace/capabilities/chatCapabilities";
import { listingsFilterInForce } from "../../src/workspace/panels/listingsChatFilter";
import type { PanelWish } from "../../src/workspace/splitView/panelCommand";
import { openTestHouse } from "../testHouse";
import { nextReplies } from "./concierge/orderedReplies";

/** As much of a page as a conversation asks for. It is in the background, so that replies stand there at once. */
const PAGE = {
  window: Object.assign(new EventTarget(), { location: new URL("http://localhost/") }),
  document: { visibilityState: "hidden", activeElement: null, querySelector: () => null, querySelectorAll: () => [] },
  CSS: { escape: (text: string) => text },
};

/** A member's terminal without its views, at a House in memory: what is typed here goes the way of every message. */
export async function openTestTerminal(code: string) {
  const house = await openTestHouse();
  // Port 0 lets the system choose a free port, so the address is known only from what `listen`
  // returns.
  const address = await house.app.listen({ port: 0, host: "127.0.0.1" });
  const token = await house.signIn(code);
  // The real `fetch` has to be taken before the stub replaces it, or the stub would call itself.
  // Open one terminal at a time: a second would take this stub for the real one, and its token
  // would be overwritten with the first one's.
  const send = fetch;
  for (const [name, value] of Object.entries(PAGE)) vi.stubGlobal(name, value);
  // Requests to the app's own base go to `/api` at the test House with their path kept. `Headers`
  // accepts each form in which headers may be given, and `set` replaces a token that is already
  // there.
  vi.stubGlobal("fetch", (url: string, { headers: given, ...request }: RequestInit = {}) => {
    const headers = new Headers(given);
    headers.set("authorization", `Bearer ${token}`);
    return send(url.replace(API_BASE_URL, `${address}/api`), { ...request, headers });
  });

  /** Says one thing after the other in a new conversation, and tells what has come of the last. */
  async function converse(texts: readonly string[], houseMode: HouseMode = "real_estate") {
    clearAllClientSessionCaches();
    const store = createTerminalStore({ seat: { role: "client", clientId: "CL-1" }, houseMode });
    store.change(() => ({ corporate: { desks: [] } }));
    // As "NEW CHAT" begins it, with the House's greeting.
    const id = newConciergeThread(store, "CL-1");
    // The conversation's id comes some time after the thread is made, and `enter` below needs it.
    // `waitUntil` hands back the first truthy value.
    const convId = await vi.waitUntil(() => currentThread(store.get())?.convId, { interval: 2 });
    const messages = store.messagesOf(id);
    const host = {
      nativePanels: PANEL_KEYS,
      // Panels that the capabilities open end in the store, where the result is read. Their
      // messages are appended as the agent's, so they count among the replies.
      onOpen: (wish: PanelWish) => openConciergePanel(store, wish),
      onMessage: (text: string) => void messages.append({ who: "agent", text }),
    };
    const capabilities = createChatCapabilities({ token, thread: id, houseMode }, () => host);
    const leave = capabilities.enter(convId);
    const blueprint = openProjectDesk(standInProjectHost());
    let [lastPanel, lastMessage] = [store.get().concierge.panel.command, 0];
    for (const text of texts) {
      // Taken anew before each text, so that only the last one's effects are told. With three
      // messages there before it, `slice(3)` leaves its own message and the replies, and the
      // filter drops the former.
      [lastPanel, lastMessage] = [store.get().concierge.panel.command, messages.all().length];
      nextReplies(house.house).push({ events: [], pieces: [], pace_ms: 0 });
      // A refused turn leaves nothing running, so the wait below would pass at once and an
      // unanswered text would look answered.
      if (!sendConciergeTurn(store, { capabilities, blueprint }, { input: toTurnInput(text) })) {
        throw new Error(`The conversation didn't take "${text}"`);
      }
      await vi.waitFor(
        () => {
          // `waitFor` tries again as long as this throws. After 20 seconds the test fails with
          // this message, which names the text that hung.
          if (store.get().concierge.running) throw new Error(`"${text}" is still being answered`);
        },
        { timeout: 20_000, interval: 5 },
      );
    }
    leave();
    const { command } = store.get().concierge.panel;
    const replies = messages
      .all()
      .slice(lastMessage)
      .filter(({ who }) => who === "agent");
    // Commands are compared by identity: the same object as before the last text means that it
    // opened nothing. `card` is undefined when no reply brought one.
    return {
      opened: command === lastPanel ? null : command,
      search: readHomeWish(listingsFilterInForce()),
      card: replies.flatMap(({ inlineCards = [] }) => inlineCards).at(0),
      says: replies.map(({ text }) => text).join("\n"),
    };
  }

  /** Writes orders above the calendar, one after the other; tells what is asked about the last, or what was done. */
  async function order(texts: readonly string[]): Promise<string> {
    clearInstructionReply();
    const calendar = { selectedDay: "", anchor: new Date(), view: "both" } as const;
    const close = followCalendar({
      current: { ...calendar, chooseView: () => {}, showDay: () => {}, onJoinVideoCall: () => {} },
    });
    // With no texts the result is this empty string, and the resolved `run` makes the last wait
    // harmless.
    let said = "";
    let run = Promise.resolve();
    for (const text of texts) {
      // Subscribed before the run starts, so that a question asked at once isn't missed. It
      // resolves at the first change that holds a question and then stops listening.
      const asked = new Promise<string>((resolve) => {
        const stop = instructionRun.subscribe(() => {
          const { question } = instructionRun.get();
          if (!question) return;
          stop();
          // Entries titled Lunch and Call give "Remove Lunch, Call?".
          resolve(question.addition ?? `Remove ${question.entries.map(({ title }) => title).join(", ")}?`);
        });
      });
      run = runCalendarConcierge(text);
      // A run may stay open while its question waits, so the question counts as an outcome, too.
      // Without one, the text that the finished run left is taken.
      said = await Promise.race([asked, run.then(() => instructionRun.get().text)]);
    }
    // What is still asked ends with the calendar.
    close();
    await run;
    return said;
  }

  return {
    converse,
    order,
    close: async () => {
      // Gives back the real `fetch` and page globals before the House closes.
      vi.unstubAllGlobals();
      await house.close();
    },
  };
}
