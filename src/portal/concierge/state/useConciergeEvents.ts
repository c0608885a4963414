/*
 * Ties what the rest of the page asks for to the concierge's store and desk for as long as the
 * hook's component is mounted. Prompts start a message, while other events change the panel, the
 * listing in view or the home board. The effects stand in a deliberate order: the listeners come
 * first, then the sign that the concierge listens, and last the prompt that was left in the tab's
 * storage.
 */
import { useEffect } from "react";
import { firstId } from "../../../session/requests/replyFields";
import { tabStorage } from "../../../shell/browserStorage";
import { hear } from "../../../shell/houseEvents";
import { useHouseEvent } from "../../../shell/useHouseEvent";
import type { ActivePropertyContext } from "../../../workspace/activePropertyContext";
import "../../../workspace/openRequests";
import { setConciergeListening } from "../../navigation/conciergeEvents";
import { changeConcierge, onceDesksAreKnown, type TerminalStore } from "../../state/terminalStore";
import type { ConciergeDesk } from "../conciergeDesk";
import { forgetHome } from "./homeFlag";
import { followAddress, followPanelRequest, openListings, setPanelOpen } from "./openPanelRequests";
import { retryThread } from "./threadHistory";

/** A prompt that another view left for the concierge. */
const PENDING_PROMPT = "zq_pending_concierge_prompt";

/** What the rest of the page asks of the concierge, while it is on screen. */
export function useConciergeEvents(
  store: TerminalStore,
  { beginMessage, startConversation }: Pick<ConciergeDesk, "beginMessage" | "startConversation">,
): void {
  // Events and the stored prompt share this path, so it takes plain text or an object with a
  // prompt. An empty prompt changes nothing, and the home board stays.
  const begin = (given: string | { prompt: string }) => {
    const prompt = typeof given === "string" ? given : given.prompt;
    if (!prompt) return;
    changeConcierge(store, { home: false });
    beginMessage(prompt);
  };
  const showListing = (activeListing: ActivePropertyContext | null) => changeConcierge(store, { activeListing });

  useHouseEvent("zq:new-chat", () => {
    startConversation();
    changeConcierge(store, { home: false });
  });
  useHouseEvent("zq:toggle-history", () => changeConcierge(store, { historyOpen: !store.get().concierge.historyOpen }));
  useHouseEvent("zq:open-panel", (request) => void followPanelRequest(store, request));
  useHouseEvent("zorv:open-house-property", (property) => {
    const home = firstId(property, "ref", "id");
    if (home) openListings(store, home);
  });
  useHouseEvent("zq:go-chat-home", () => {
    forgetHome();
    setPanelOpen(store, false);
    changeConcierge(store, { home: true, historyOpen: false, toolsOpen: false, commandsOpen: false });
  });
  // Property and listing share one slot: the later event replaces the earlier, and clearing
  // empties it whichever came last.
  useHouseEvent("zq:active-property-context", showListing);
  useHouseEvent("zq:active-listing-context", showListing);
  useHouseEvent("zq:clear-active-context", () => showListing(null));
  useHouseEvent("zq:message-the-qent-property", begin);
  useHouseEvent("zq:concierge-prompt", begin);

  // Both subscriptions end with the component, so a desk list that arrives later no longer moves a
  // concierge that is gone.
  useEffect(() => {
    const retry = () => void retryThread(store);
    const stopHearing = hear("zq:session-restored", retry);
    const stopWaiting = onceDesksAreKnown(store, () => followAddress(store));
    return () => {
      stopHearing();
      stopWaiting();
    };
  }, [store]);

  // The last of them: from now on all the others are heard.
  useEffect(() => {
    setConciergeListening(true);
    return () => setConciergeListening(false);
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: what was left is taken once
  useEffect(() => {
    // The prompt is removed before it is used, so mounting again doesn't send it a second time.
    const left = tabStorage.read(PENDING_PROMPT);
    tabStorage.remove(PENDING_PROMPT);
    if (left) begin(left);
  }, []);
}
