/*
 * Builds the full provenance of a property record. factsOf first settles what several parts depend
 * on, such as organisation, seat, channel, ownership and publication; ownerOf, agentOf, uploaderOf
 * and the label functions then read those facts, and resolveProvenance puts the parts together.
 * Throughout, a value sent in record.provenance goes before one worked out from the record's other
 * fields. A record that says nothing still gets a complete result with fixed labels, so callers
 * needn't check for missing sections.
 */
import { asRecord, asText, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { type InventoryGroupKey, resolveInventoryGroups } from "./inventoryGroups";

type MaybeText = string | null;

/** Where a property comes from and who stands behind it. Only the House's own people may see it. */
export interface InventoryProvenance {
  inventory_groups: InventoryGroupKey[];
  owner_seller: {
    kind: string;
    id: MaybeText;
    /** Opens the client who sells. */
    client_key: MaybeText;
    label: string;
    /** False until the House has verified the owner. */
    resolved: boolean;
  };
  original_source: {
    kind: string;
    org_id: MaybeText;
    /**
     * The organisation the record came through, which need not be the seller; ownerOf decides that
     * separately.
     */
    org_name: MaybeText;
    seat: MaybeText;
    source_url: MaybeText;
    label: string;
    resolved: boolean;
  };
  uploaded_by: ProvenancePerson & { kind: string; agent_account_id: MaybeText; label: string };
  /**
   * Null when neither the sent provenance nor the record's own fields name an agent.
   */
  assigned_agent: (ProvenancePerson & { status: string; role_on_record: string }) | null;
  marketing_relationship: {
    /** The House markets it. */
    is_zorv_qent_listing: boolean;
    /** The House owns it. */
    is_zorv_qent_owned: boolean;
    /**
     * Both mandate fields come only from what was sent; nothing on the record stands in for them.
     */
    mandate_kind: MaybeText;
    mandate_status: MaybeText;
    label: string;
  };
  ingestion_channel: { channel: string; label: string; is_forwarded_or_imported: boolean };
  publication_status: { published: boolean; withheld_reason: MaybeText; label: string };
  /**
   * Unless sent, true only for a record that was forwarded or imported and whose source stayed
   * unresolved.
   */
  source_review_required: boolean;
  source_review_reason: MaybeText;
  /**
   * Nothing is worked out for this one: without a sent value it is false.
   */
  assignment_review_required: boolean;
  assignment_review_reason: MaybeText;
}

/**
 * The part that uploader and agent have in common; ids may arrive as numbers and are kept as text.
 */
interface ProvenancePerson {
  account_id: MaybeText;
  ref: MaybeText;
  name: MaybeText;
}

/** The first that says anything: false, 0 and an empty text do. */
const firstSaid = (...values: unknown[]) => values.find((value) => value !== undefined && value !== null);
/**
 * Numbers are turned into text first, so a client_id of 12 becomes "12" and an id of 0 survives as
 * "0" instead of being lost as falsy.
 */
const wordsOf = (value: unknown): MaybeText => (typeof value === "number" ? String(value) : asText(value) || null);
/** The first of them that is a text or a number and not empty. */
const firstWords = (...values: unknown[]) => values.map(wordsOf).find(Boolean) ?? null;
/**
 * Differs from firstWords in where it stops: the first value that isn't null or undefined decides,
 * even if no words come of it. An empty text that was sent thus gives null and hides the later
 * candidates, where firstWords would go on to them.
 */
const saidWords = (...values: unknown[]) => wordsOf(firstSaid(...values));
/**
 * A false that was sent stays false; the second value is used only when the first is null or
 * undefined.
 */
const saidFlag = (value: unknown, otherwise: unknown) => Boolean(firstSaid(value, otherwise));

/** What several members of the provenance rest on. */
function factsOf(record: ReplyRecord) {
  const sent = asRecord(record.provenance);
  const source = asRecord(record.source);
  const original = asRecord(sent.original_source);
  const intake = asRecord(sent.ingestion_channel);
  const marketing = asRecord(sent.marketing_relationship);
  const publication = asRecord(sent.publication_status);

  // Groups come before the rest because ownership below falls back on them.
  const groups = resolveInventoryGroups(record);
  const orgName = saidWords(original.org_name, record.org_name, source.org_name);
  const seat = saidWords(original.seat, source.seat, source.source_seat, record.source_seat);
  const otherwise = record.org_kind ? "partner_portal" : "desk";
  // Lower-cased once here, so the comparisons below and the channel that is returned agree: "CSV"
  // is matched as "csv".
  const channel = (saidWords(intake.channel, record.channel, source.channel, otherwise) ?? "").toLowerCase();
  const isForwarded =
    channel.includes("forward") || Boolean(record.first_forward_ts) || (channel === "broker" && !orgName);
  // Matches any channel whose name contains "import", but "csv" only as the whole name.
  const isImported = channel.includes("import") || channel === "csv";
  // What was sent overrules this flag but not isForwarded and isImported, which intakeLabel reads.
  // A "csv" record sent as not imported therefore skips the source review and is still labelled
  // "Imported feed".
  const cameBySending = saidFlag(intake.is_forwarded_or_imported, isForwarded || isImported);
  const isOwned = saidFlag(marketing.is_zorv_qent_owned, groups.includes("zorv_qent_owned"));

  // A sent reason of null counts as unsaid, so the record's own withheld text is used then.
  const withheld = saidWords(publication.withheld_reason, asText(record.withheld));
  // The House's listings are on show unless it gives a reason; other records say so themselves.
  const isHouseShape =
    asText(record.ref).startsWith("LI-") || (Boolean(record.source) && Object.hasOwn(record, "withheld"));
  // Decides only for records without the House's shape. One with ref "LI-4", status "live" and
  // withheld "no permit" counts as unpublished, because its withholding is asked instead.
  const isLive = record.status === "live";
  // One of these clues is enough to call the source known; with none of them, a forwarded or
  // imported record goes to review.
  const isResolved = saidFlag(original.resolved, orgName || seat || isOwned || record.client_id || record.agent_id);
  return {
    sent,
    sections: { original, intake, marketing, publication },
    groups,
    orgName,
    orgId: saidWords(original.org_id, record.org_id, source.org_id),
    seat,
    channel,
    isForwarded,
    isImported,
    cameBySending,
    isOwned,
    withheld,
    isPublished: saidFlag(publication.published, isHouseShape ? !withheld : isLive),
    isListing: saidFlag(marketing.is_zorv_qent_listing, isHouseShape ? !withheld : record.listing_id || isLive),
    isResolved,
    needsReview: saidFlag(sent.source_review_required, !isResolved && cameBySending),
  };
}
/**
 * Taken from the return value, so a fact added there is at once available to the functions below.
 */
type Facts = ReturnType<typeof factsOf>;

/**
 * The first match wins, in this order: a sent owner, the House, a client, a named seller, a
 * developer, another organisation, nobody known. Moving a case changes who is named as the owner
 * of records that fit several.
 */
function ownerOf(record: ReplyRecord, { sent, groups, orgName, orgId, isOwned }: Facts) {
  const none = { id: null, client_key: null };
  // A sent owner is taken as a whole. If its label is empty the fixed words are used, not the
  // client or organisation on the record, and it counts as resolved unless it says otherwise.
  if (sent.owner_seller) {
    const owner = asRecord(sent.owner_seller);
    return {
      kind: firstWords(owner.kind) ?? "third_party",
      id: wordsOf(owner.id),
      client_key: wordsOf(owner.client_key),
      label: firstWords(owner.label) ?? "Third-party seller",
      resolved: saidFlag(owner.resolved, true),
    };
  }
  if (isOwned) {
    return { ...none, kind: "zorv_qent", id: "zorv_qent", label: "Zorv Qent (Principal Asset)", resolved: true };
  }
  const client = firstWords(record.client_id);
  // Without a client_name the id stands in for it, and without a client_key the id opens the
  // client: 12 and "Layla" give "Layla (Client Seller)", 12 alone gives "12 (Client Seller)".
  if (client) {
    const label = `${firstWords(record.client_name) ?? client} (Client Seller)`;
    return { kind: "client", id: client, client_key: firstWords(record.client_key) ?? client, label, resolved: true };
  }
  const seller = firstWords(record.seller_name);
  if (seller) return { ...none, kind: "private_seller", label: seller, resolved: true };
  // Has to precede the plain organisation case, which would make a developer's own stock an
  // unresolved third party's.
  if (orgName && groups.includes("developer")) {
    return { ...none, kind: "developer", id: orgId, label: `${orgName} (Developer Stock)`, resolved: true };
  }
  // The organisation is known but the seller behind it isn't, hence resolved is false.
  if (orgName) {
    const label = `Third-party seller via ${orgName}`;
    return { ...none, kind: "partner_represented", id: orgId, label, resolved: false };
  }
  return { ...none, kind: "unresolved", label: "Third-party seller (not Zorv Qent-owned)", resolved: false };
}

/** What the House sends of a person stays whole; what is shown of it is text. */
const personSent = (person: ReplyRecord) => ({
  ...person,
  account_id: wordsOf(person.account_id),
  ref: wordsOf(person.ref),
  name: wordsOf(person.name),
});

function agentOf(record: ReplyRecord, { sent }: Facts): InventoryProvenance["assigned_agent"] {
  const agent = sent.assigned_agent;
  if (isRecord(agent)) {
    // A sent agent without a status gets no default "active"; that is given only to agents derived
    // below.
    return { ...personSent(agent), status: asText(agent.status), role_on_record: asText(agent.role_on_record) };
  }
  const account = firstWords(record.agent_id, asRecord(record.source).agent_account_id);
  if (!account) return null;
  // The name falls back on the account id, so an agent derived here always has one to show.
  return {
    account_id: account,
    ref: wordsOf(record.agent_ref),
    name: firstWords(record.agent_name) ?? account,
    status: "active",
    role_on_record: "Listing Agent",
  };
}

function uploaderOf(
  { sent, orgName, seat }: Facts,
  agent: InventoryProvenance["assigned_agent"],
): InventoryProvenance["uploaded_by"] {
  // Credit goes to the sent uploader, then the agent, then the organisation, then the seat or
  // desk. A unit of "Harbour" managed by "Rana" with ref "R1" is thus credited to "Rana (R1) · ZQ
  // Agent".
  const uploader = sent.uploaded_by;
  if (isRecord(uploader)) {
    return {
      ...personSent(uploader),
      kind: asText(uploader.kind),
      agent_account_id: wordsOf(uploader.agent_account_id),
      label: asText(uploader.label),
    };
  }
  if (agent) {
    const { account_id, ref, name } = agent;
    const label = `${name ?? "ZQ Agent"}${ref ? ` (${ref})` : ""} · ZQ Agent`;
    return { kind: "agent", account_id, agent_account_id: account_id, ref, name, label };
  }
  // With no person known, the seat serves as the reference and both account ids stay null.
  const nobody = { account_id: null, agent_account_id: null, ref: seat };
  if (orgName) {
    return { ...nobody, kind: "partner", name: orgName, label: `${orgName}${seat ? ` · Seat ${seat}` : ""}` };
  }
  return { ...nobody, kind: "desk", name: null, label: seat ? `Seat ${seat}` : "Zorv Qent Desk" };
}

function sourceLabel(record: ReplyRecord, { orgName, seat, isOwned, cameBySending }: Facts): string {
  // The organisation and seat go before ownership, so a House-owned record that came through seat
  // "S-1" reads "Partner Seat S-1".
  if (orgName) return seat ? `${orgName} · Seat ${seat}` : orgName;
  if (seat) return `Partner Seat ${seat}`;
  if (isOwned) return "Zorv Qent Principal Desk";
  const client = firstWords(record.client_name);
  if (client) return `Private Client (${client})`;
  return cameBySending ? "Unresolved External Feed" : "House Desk Filing";
}

function marketingLabel(record: ReplyRecord, { isListing }: Facts): string {
  if (isListing) return "Marketed & published by Zorv Qent — single point of contact (not ownership)";
  // A house_status of "approved" gives "Partner inventory · House status: APPROVED".
  const status = firstWords(record.house_status);
  return status ? `Partner inventory · House status: ${status.toUpperCase()}` : "House Desk / Off-market evaluation";
}

/** Told by how it truly came, also where the House itself says whether it was sent on. */
function intakeLabel({ isImported, isForwarded, orgName }: Facts, hasAgent: boolean): string {
  // Tested before forwarding, so a channel that names both is labelled an import.
  if (isImported) return "Imported feed";
  if (isForwarded) return "Forwarded intake";
  if (orgName) return "Partner portal submission";
  return hasAgent ? "ZQ Agent portal submission" : "Direct House filing";
}

function publicationLabel(record: ReplyRecord, { withheld, isPublished }: Facts): string {
  // A reason for withholding outranks the published flag, even where that was sent as true.
  if (withheld) return `Withheld (${withheld})`;
  if (isPublished) return "Published · Zorv Qent Listing (Marketed by Zorv Qent)";
  return firstWords(record.status, record.availability) ?? "Unpublished";
}

/** A record's provenance: what the House sends of it, and what follows from the record for the rest. */
export function resolveProvenance(given: unknown): InventoryProvenance {
  const record = asRecord(given);
  const facts = factsOf(record);
  const { sent, sections } = facts;
  const { original, marketing, intake, publication } = sections;
  // Resolved ahead of the result because both the uploader and the intake label depend on it.
  const agent = agentOf(record, facts);
  return {
    inventory_groups: facts.groups,
    owner_seller: ownerOf(record, facts),
    original_source: {
      kind: firstWords(original.kind) ?? (facts.orgName ? "partner_org" : "desk"),
      org_id: facts.orgId,
      org_name: facts.orgName,
      seat: facts.seat,
      source_url: wordsOf(original.source_url),
      label: firstWords(original.label) ?? sourceLabel(record, facts),
      resolved: facts.isResolved,
    },
    uploaded_by: uploaderOf(facts, agent),
    assigned_agent: agent,
    marketing_relationship: {
      is_zorv_qent_listing: facts.isListing,
      is_zorv_qent_owned: facts.isOwned,
      mandate_kind: wordsOf(marketing.mandate_kind),
      mandate_status: wordsOf(marketing.mandate_status),
      label: firstWords(marketing.label) ?? marketingLabel(record, facts),
    },
    ingestion_channel: {
      channel: facts.channel || "desk",
      label: firstWords(intake.label) ?? intakeLabel(facts, agent !== null),
      is_forwarded_or_imported: facts.cameBySending,
    },
    publication_status: {
      published: facts.isPublished,
      withheld_reason: facts.withheld,
      label: firstWords(publication.label) ?? publicationLabel(record, facts),
    },
    source_review_required: facts.needsReview,
    source_review_reason: saidWords(
      sent.source_review_reason,
      facts.needsReview ? "Forwarded/imported record requires verification of originating supplier or seller." : null,
    ),
    assignment_review_required: saidFlag(sent.assignment_review_required, false),
    assignment_review_reason: wordsOf(sent.assignment_review_reason),
  };
}
