/*
 * Links a member's account to a WhatsApp number by a short code. The member's routes write a
 * waiting link with its code, and the Desk's `send_code` move turns it into a linked one with a
 * number. Both sides share the `links` records, where an account has a single record that is
 * overwritten as its status changes. The number leaves the status route only in masked form.
 */
import { randomInt } from "node:crypto";
import { renderSVG } from "uqr";
import { isHouseRole } from "../../src/session/houseRoles";
import { asText } from "../../src/session/requests/replyFields";
import type { Seat } from "../accounts";
import { jsonRecords } from "../jsonRecords";
import { movesOf } from "../moves";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import type { Store } from "../store";

/** A seat's number at WhatsApp; known by its account. */
interface WhatsAppLink {
  /** Whoever sends it from WhatsApp has the number. */
  code: string;
  /**
   * Empty until the code is sent, and again after a disconnect.
   */
  number: string;
  status: "waiting" | "linked" | "ended";
}

const links = jsonRecords<WhatsAppLink>("WhatsApp link");

/**
 * A waiting or ended link counts as none, just like an account without a record.
 */
export const isOnWhatsApp = (store: Store, accountId: string) => links.find(store, accountId)?.status === "linked";

/** "+971 •• 4417" */
const masked = (number: string) => `${number.slice(0, 4).trim()} •• ${number.slice(-4)}`;

/**
 * The record takes the account's id as its own, so a new link replaces the account's earlier one
 * instead of standing beside it.
 */
function keep(store: Store, { account_id }: Seat, link: WhatsAppLink): void {
  if (links.find(store, account_id)) links.change(store, account_id, link);
  else links.create(store, { ...link, id: account_id, account_id });
}

export const whatsAppRoutes: Routes = ({ members }, { store }) => {
  members.get("/messaging/whatsapp/status", ({ seat, member }) => {
    const link = links.find(store, seat.account_id);
    const verified = link?.status === "linked";
    return {
      enabled: true,
      can_connect: !isHouseRole(seat.role),
      verified,
      wa_id_masked: verified ? masked(link.number) : "",
      wa_profile_name: verified ? member.name : "",
    };
  });

  members.post("/messaging/whatsapp/connect-link", ({ seat }) => {
    // A waiting or ended link passes, and its old code gives way to the new one.
    if (links.find(store, seat.account_id)?.status === "linked") {
      throw new Refusal(409, "Your WhatsApp is linked already.");
    }
    // The upper bound is exclusive, so the code has six digits, from 100000 to 999999.
    const code = `ZQ-${randomInt(100_000, 1_000_000)}`;
    keep(store, seat, { code, number: "", status: "waiting" });
    const wa_me_url = `https://whatsapp.example/send?text=${code}`;
    const picture = Buffer.from(renderSVG(wa_me_url)).toString("base64");
    return { qr_svg_data_uri: `data:image/svg+xml;base64,${picture}`, short_code: code, wa_me_url };
  });

  members.post("/messaging/whatsapp/disconnect", ({ seat }) => {
    // Code and number are emptied too, so nothing of the link outlives it but its status.
    keep(store, seat, { code: "", number: "", status: "ended" });
    return {};
  });
};

/** The Desk's page stands in for WhatsApp: there the member sends the code. */
export const whatsAppMoves = movesOf({
  path: "whatsapp-links",
  title: "WhatsApp",
  records: links,
  // An ended link yields undefined and so drops off the Desk's list.
  entry: ({ code, number, status }) =>
    status === "ended" ? undefined : { title: status === "linked" ? masked(number) : code, line: "A member’s number" },
  moves: {
    send_code: {
      from: ["waiting"],
      to: "linked",
      asks: { number: "From the number" },
      // The status is "linked" by the time this runs, in the same transaction. A blank number
      // becomes the fixed one, which shows as "+971 •• 4417".
      effect: ({ store }, { id }, { number }) => {
        links.change(store, id, { number: asText(number).trim() || "+971 50 555 4417" });
      },
    },
  },
});
