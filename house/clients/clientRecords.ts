/*
 * Keeps one record per client: the standing that the Desk decides and the preferences that the
 * client chooses. Desk moves go through write, which merges the given values into the record, and
 * then tell the client the outcome. The client's side reads through standingOf and changes one
 * preference at a time through readPreference. A record shares its id with the client's reference,
 * and is made when first needed.
 */
import { formatAedAmount } from "../../src/listings/listingFormats";
import { asList, asNumber, asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import { listSeats, type Seat } from "../accounts";
import { jsonRecords, type Kept } from "../jsonRecords";
import { movesOf } from "../moves";
import { tell } from "../notifications/notifications";
import { Refusal } from "../refusal";
import type { House } from "../sessions";
import type { Store } from "../store";

/** How a client stands with the House, and what they prefer. */
export interface ClientRecord {
  /**
   * Both a client without a stored record and one whose record was closed count as "not_on_file".
   */
  status: "not_on_file" | "in_review" | "verified";
  tier: string;
  /** Whole AED. */
  ceiling: number;
  /** One of the markets below; "" while the House keeps another one in its own words. */
  market: string;
  /**
   * The market as the Desk wrote it. Setting this clears market and the other way round, so a
   * change leaves just one of them filled.
   */
  market_on_file: string;
  autonomy: string;
  /**
   * In the client's own order, which is kept as sent.
   */
  channels: string[];
}

const TIERS = ["I", "II", "III"];
const MARKETS = ["UAE", "UK", "EU", "US", "WORLDWIDE"];
const AUTONOMY = ["confirm", "standard", "full"];
const CHANNELS = ["whatsapp", "email", "sms"];

/** Known by the client's reference. */
const records = jsonRecords<ClientRecord>("client record");

const blank: ClientRecord = {
  status: "not_on_file",
  tier: "",
  ceiling: 0,
  market: "",
  market_on_file: "",
  autonomy: "",
  channels: [],
};

type Client = Pick<Seat, "ref" | "account_id">;

/**
 * The id and the account are set last and come from the seat. The id must be the reference, since
 * every lookup here goes by it.
 */
const openRecord = (store: Store, { ref, account_id }: Client, members: Partial<ClientRecord> = {}) =>
  records.create(store, { ...blank, ...members, id: ref, account_id });

const clientsOf = (store: Store) => listSeats(store).filter(({ role }) => role === "client");

/** The client of that reference, whom the Desk names. */
export function requireClient(store: Store, ref: string): Seat {
  // Looks among client seats alone, so the reference of a broker gives 404 like an unknown one.
  const client = clientsOf(store).find((seat) => seat.ref === ref);
  if (!client) throw new Refusal(404, "The House has no such client.");
  return client;
}

/** Every client has a record at the Desk, also one that nothing was written into yet. */
export const clientRecords = {
  ...records,
  // Replaces the listing of the stored records. A client without one appears with blank values and
  // an empty created_at, and nothing is stored by looking.
  all: (store: Store): Kept<ClientRecord>[] =>
    clientsOf(store)
      .reverse()
      .map(({ ref, account_id }) => records.find(store, ref) ?? { ...blank, id: ref, account_id, created_at: "" }),
  // Opens the missing record on the spot, so that the Desk can decide about a client for whom
  // nothing was written yet. An unknown reference throws before anything is created.
  require: (store: Store, ref: string) => records.find(store, ref) ?? openRecord(store, requireClient(store, ref)),
  open: openRecord,
};

/** What the client reads of their record. */
export function standingOf(store: Store, { ref }: Pick<Seat, "ref">) {
  const record = records.find(store, ref);
  // A closed record still holds its old tier and ceiling; this line keeps them from the client.
  if (!record || record.status === "not_on_file") return { on_file: false, channels: [] };
  const { tier, status, ceiling, market, market_on_file, autonomy, channels } = record;
  return {
    on_file: true,
    tier,
    kyc: status === "verified" ? "VERIFIED" : "REVIEW",
    ceiling,
    market: market || undefined,
    market_on_file: market_on_file || undefined,
    autonomy: autonomy || undefined,
    channels,
  };
}

/** The one preference that a client sends. */
export function readPreference(given: ReplyRecord): Partial<ClientRecord> {
  // Two names are enough to tell: the first must be there and the second must not.
  const [name, another] = Object.keys(given);
  if (!name || another) throw new Refusal(400, "Send one preference at a time.");
  const [autonomy, market] = [asText(given.autonomy), asText(given.market)];
  // Holds the known channels that were sent, each once. The length check below then refuses both
  // unknown and repeated ones: ["email", "fax"] gives 1 against 2, and so does ["email", "email"].
  const channels = CHANNELS.filter((channel) => asList(given.channels).includes(channel));
  if (AUTONOMY.includes(autonomy)) return { autonomy };
  // The client's choice takes the place of the House's own words.
  if (MARKETS.includes(market)) return { market, market_on_file: "" };
  if (channels.length > 0 && channels.length === asList(given.channels).length) {
    return { channels: asList(given.channels).map(asText) };
  }
  throw new Refusal(422, "The House doesn’t know that preference.");
}

const asks = {
  tier: "Tier: I, II or III",
  ceiling: "Ceiling in AED",
  market_on_file: "Market, in the House’s own words",
};

/** What the Desk leaves empty stays as it was. */
function write({ store }: House, record: Kept<ClientRecord>, given: ReplyRecord): Kept<ClientRecord> {
  // Takes the given tier, else the one on record, else "I" for a record that has none. The check
  // comes before the change, so a wrong tier such as "IV" leaves these values untouched.
  const tier = asText(given.tier).trim().toUpperCase() || record.tier || "I";
  if (!TIERS.includes(tier)) throw new Refusal(400, "A tier is I, II or III.");
  const market_on_file = asText(given.market_on_file).trim();
  // An empty market spreads nothing and leaves both market fields alone. A given one also clears
  // the client's choice.
  return records.change(store, record.id, {
    tier,
    ceiling: Math.round(asNumber(given.ceiling) ?? record.ceiling),
    ...(market_on_file && { market: "", market_on_file }),
  });
}

/**
 * Allowed from all three states, so the Desk can reopen a closed record, take a verified client
 * back into review, or verify again with a new tier.
 */
const decision = (to: "in_review" | "verified", title: string) => ({
  from: ["not_on_file", "in_review", "verified"] as const,
  to,
  asks,
  effect: (house: House, record: Kept<ClientRecord>, given: ReplyRecord) => {
    // Reads the values after the change, so that the notice names the new tier and ceiling even
    // where the Desk left a field empty. A ceiling of 0 is left out of the text.
    const { tier, ceiling } = write(house, record, given);
    tell(house, record.account_id, {
      title,
      body: [`Tier ${tier}`, ceiling && `ceiling ${formatAedAmount(ceiling)}`].filter(Boolean).join(", "),
      event_type: `client_record.${to}`,
      category: "compliance_admin",
      target_panel_id: "account",
    });
  },
});

export const clientRecordMoves = movesOf({
  path: "clients",
  title: "Client records",
  records: clientRecords,
  entry: ({ id, tier, ceiling, market, market_on_file, autonomy, channels }) => ({
    title: id,
    line: tier && `Tier ${tier}`,
    facts: {
      ceiling: ceiling ? formatAedAmount(ceiling) : "",
      market: market || market_on_file,
      autonomy,
      reached_by: channels.join(", "),
    },
  }),
  moves: {
    verify: decision("verified", "You are verified with the House"),
    review: decision("in_review", "The House is reviewing your client record"),
    close: {
      from: ["in_review", "verified"],
      to: "not_on_file",
      // Only tells the client. Tier, ceiling and preferences stay in the record, and a later
      // decision starts from them.
      effect: (house, { account_id }) =>
        tell(house, account_id, {
          title: "The House has closed your client record",
          body: "The Desk opens it again with you.",
          event_type: "client_record.closed",
          category: "compliance_admin",
          target_panel_id: "account",
        }),
    },
  },
});
