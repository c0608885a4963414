import { asText } from "../../src/session/requests/replyFields";
import { jsonRecords } from "../jsonRecords";
import { unreadOf } from "../messaging/messages";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import { findSignedIn } from "../sessions";

/** A device that its member has registered for push messages. This House has no key to send any. */
interface PushDevice {
  /** The browser's own address for it, or a marker that several members' browsers share. */
  endpoint: string;
  transport: string;
  portal: string;
  platform: string;
  /** The conversation on its screen, about which it needs no message. */
  active_conversation_id: string;
  registered: boolean;
}

const devices = jsonRecords<PushDevice>("push device");

export const pushRoutes: Routes = ({ members, anyone }, { store }) => {
  const deviceOf = (seat: { account_id: string }, endpoint: unknown) =>
    devices.of(store, seat).find((device) => device.endpoint === endpoint);
  const badgeOf = ({ account_id }: { account_id: string }) => ({ badge_count: unreadOf(store, account_id) });

  members.get("/notifications/badge-count", ({ seat }) => badgeOf(seat));
  members.get("/notifications/vapid-public-key", () => ({ public_key: "" }));

  members.post("/notifications/push-subscribe", ({ seat, given }) => {
    const endpoint = asText(given.endpoint);
    if (!endpoint) throw new Refusal(400, "Say which device it is.");
    const device = {
      endpoint,
      transport: asText(given.transport),
      portal: asText(given.portal),
      platform: asText(given.platform),
      active_conversation_id: "",
      registered: true,
    };
    const known = deviceOf(seat, endpoint);
    if (known) devices.change(store, known.id, device);
    else devices.create(store, { ...device, account_id: seat.account_id });
    return badgeOf(seat);
  });

  members.post("/notifications/push-heartbeat", ({ seat, given }) => {
    const device = deviceOf(seat, given.endpoint);
    if (!device?.registered) throw new Refusal(404, "That device is not registered.");
    devices.change(store, device.id, { active_conversation_id: asText(given.active_conversation_id) });
    return badgeOf(seat);
  });

  // A page that signs out may have no session by then: its own endpoint is all it can name.
  anyone.post("/notifications/push-unsubscribe", ({ given, request }) => {
    const signedIn = findSignedIn(store, request);
    const named = devices.all(store).filter(({ endpoint }) => endpoint === given.endpoint);
    for (const { id, account_id } of named) {
      if (!signedIn || signedIn.seat.account_id === account_id) devices.change(store, id, { registered: false });
    }
    return {};
  });
};
