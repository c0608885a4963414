import { expect, test, vi } from "vitest";
import { normalizePropertyDossier } from "../../../chat/directives/propertyDossierQuery";
import { hear } from "../../../shell/houseEvents";
import { createChatCapabilities } from "../../../workspace/capabilities/chatCapabilities";
import { openFoundListings } from "./listingsTurn";
import { toTurnInput } from "./turnInput";

test("the listings stay on what the member asked for when the reply opens them", () => {
  const onOpen = vi.fn();
  const host = { nativePanels: [], onOpen, onMessage: () => {} };
  const context = { token: "", conversationId: "", houseMode: "real_estate" as const };
  const { enter, openPanel } = createChatCapabilities(context, () => host);
  const leave = enter();
  const heard = vi.fn();
  const stop = hear("zq:listings-chat-filter", heard);

  const input = toTurnInput("Show me two-bedroom flats in Dubai Marina");
  const propertyDossier = normalizePropertyDossier({ areas: ["Dubai Marina"], beds_min: 2 });
  openFoundListings({ input, requirement: null, directives: { propertyDossier }, openPanel });
  stop();
  leave();
  const asked = expect.objectContaining({ community: "Dubai Marina", beds_min: 2 });
  expect(onOpen).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ key: "zqlistings", filters: asked }));
  expect(heard).toHaveBeenLastCalledWith(asked);
});
