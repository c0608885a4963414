/*
 * Serves the requests with which a client keeps and studies their book of properties. A route
 * finds the home through the seat that asks, has the input read into checked terms, writes through
 * `managedProperties` and mostly answers with the home's dossier. Reading the list, the summary or
 * the figures changes nothing. Homes come in by form, by CSV file or from a signed purchase;
 * leases, cashflows and instalments are kept within the home's own record, so changing one means
 * writing that home.
 */
import { asRecord, asText } from "../../src/session/requests/replyFields";
import type { Seat } from "../accounts";
import { readUploadForm } from "../files/uploadForm";
import { Refusal } from "../refusal";
import { rooms } from "../rooms/rooms";
import { depositsDue } from "../rooms/shownRoom";
import type { Routes } from "../routes";
import { requireDocument } from "../vault/documents";
import { createHolding, findHolding, heldBy, holdingDossier, homeKey, shownHolding } from "./book";
import { summary, waterfall } from "./bookFigures";
import { payMilestone, recordLease } from "./bookOperations";
import { travelFrom } from "./connectivity";
import { readDeed } from "./deedFacts";
import { blankLease, readCashflow, readHolding, readLease, readMilestone, rentOf } from "./holdingTerms";
import { leasesOf, type ManagedProperty, managedProperties, nameOf, today } from "./managedProperties";
import { readPropertySheet } from "./propertySheet";
import { askRegister } from "./registerValue";
import { instructSale } from "./sale";
import { takeInRoom } from "./settledHomes";
import { simulate } from "./simulation";

const LARGEST_SHEET = 4 * 1024 * 1024;

function requireKeeper({ role }: Pick<Seat, "role">): void {
  if (role !== "client") throw new Refusal(403, "Only clients keep a book of their properties here.");
}

/** The book of what a client owns, and its figures. */
export const bookRoutes: Routes = ({ members }, { store }) => {
  const own = (seat: Seat, id: string) => managedProperties.require(store, id, seat);
  // Asks for no seat and so doesn't check whose home it is: call `own` with the same id first.
  const change = (id: string, members: Partial<ManagedProperty>) =>
    holdingDossier(managedProperties.change(store, id, members));

  members.get("/client/re/summary", ({ seat }) => summary(heldBy(store, seat), depositsDue(store, seat)));

  members.get("/client/re/properties", ({ seat, given }) => {
    const [category, search, entity] = [given.category, given.search, given.spv_entity].map(asText);
    const asksForAll = !category && !search && !entity;
    // Without a filter the list also takes in the archived homes; with one it does so only where
    // `include_archived` is the text "true". Deleted homes are in neither, since `of` leaves them
    // out.
    const held =
      asksForAll || given.include_archived === "true" ? managedProperties.of(store, seat) : heldBy(store, seat);
    // An empty text is part of every text, so a search of nothing but spaces lets all homes
    // through. The four fields are joined before the comparison: "marina 1204" finds a home with
    // the area "Dubai Marina" and the unit "1204".
    const wanted = search?.trim().toLowerCase() ?? "";
    const properties = held.filter(
      (each) =>
        (!category || each.category === category) &&
        (!entity || each.spv_entity === entity) &&
        [each.title, each.project_name, each.area, each.unit_number].join(" ").toLowerCase().includes(wanted),
    );
    return { properties: properties.map(shownHolding) };
  });

  members.get("/client/re/properties/:id", ({ seat, id }) => holdingDossier(own(seat, id)));

  // An area that `findArea` doesn't know gives an empty list, not a refusal.
  members.get("/client/re/properties/:id/connectivity", ({ seat, id }) => ({
    destinations: travelFrom(own(seat, id).area),
  }));

  members.get("/client/re/cashflow/waterfall", ({ seat, given }) => {
    const figures = waterfall(heldBy(store, seat), asText(given.period) || "annual");
    if (!figures) throw new Refusal(400, "Choose a year, a quarter or a month.");
    return figures;
  });

  members.post("/client/re/analytics/simulate", ({ seat, given }) => {
    // With an id the simulation runs on that one home, which must be the seat's; without one, on
    // the whole book.
    const id = asText(given.property_id);
    return simulate(id ? [own(seat, id)] : heldBy(store, seat), given);
  });

  members.post("/client/re/properties", ({ seat, given }) => {
    requireKeeper(seat);
    const terms = readHolding(given);
    // The form sends the price where no valuation was typed; a file says only what somebody wrote into it.
    if (terms.current_valuation_aed === terms.acquisition_price_aed) terms.current_valuation_aed = null;
    // The deed is looked up with the seat before anything is written, so a home can't be tied to a
    // document that this lookup refuses.
    if (terms.deed_doc_id) requireDocument(store, seat, terms.deed_doc_id);
    if (findHolding(store, seat, terms)) {
      const words = "Your book has this home already. Give another one its unit number, or a title of its own.";
      throw new Refusal(409, words);
    }
    // A rent counts only for a let home. A rent of 0 creates no lease, because `readLease` would
    // refuse one without a rent as well.
    const rent = terms.occupancy_status === "tenanted" ? rentOf(given) : 0;
    return holdingDossier(createHolding(store, seat, terms, rent ? { lease_info: blankLease(rent) } : {}));
  });

  members.post("/client/re/properties/extract-from-vault", ({ seat, given }) => ({
    fields: readDeed(requireDocument(store, seat, asText(given.node_id))),
  }));

  members.post("/client/re/properties/import-csv", async ({ seat, request }) => {
    requireKeeper(seat);
    const [file] = (await readUploadForm(request, LARGEST_SHEET)).files;
    if (!file) throw new Refusal(400, "Choose a CSV file.");
    const rows = readPropertySheet(file.bytes);
    // The known homes are read and the new ones written in one transaction, after the whole sheet
    // has been read: a sheet that can't be read leaves the book as it was.
    return store.inTransaction(() => {
      // Also what they have since sold: the same file again brings nothing back.
      const known = new Set(managedProperties.of(store, seat).map(homeKey));
      // `add` returns the set, which is truthy, so a row is kept and its key noted in one step; a
      // second row with the same key is then skipped. Of five rows, one already in the book and
      // two alike, three are imported and two skipped.
      const fresh = rows.filter(({ terms }) => !known.has(homeKey(terms)) && known.add(homeKey(terms)));
      for (const { terms, rent } of fresh) {
        createHolding(store, seat, terms, rent ? { lease_info: blankLease(rent) } : {});
      }
      return { imported_count: fresh.length, skipped_count: rows.length - fresh.length };
    });
  });

  members.post("/client/re/properties/from-acquisition", ({ seat, given }) => {
    const room = rooms.require(store, asText(given.room_id), seat);
    if (room.status !== "signed") throw new Refusal(409, "Only a purchase whose contract is signed enters the book.");
    return holdingDossier(store.inTransaction(() => takeInRoom(store, room)));
  });

  members.patch("/client/re/properties/:id", ({ seat, id, given }) => {
    const property = own(seat, id);
    // A handover ignores whatever else the request holds. Asked for again, it returns the home
    // unchanged, so a tenant recorded since isn't overwritten with "vacant". The milestones stay,
    // as some may still be owed.
    if (given.transition_to_completed === true) {
      if (property.category === "land") throw new Refusal(409, "A plot can’t be handed over as a finished home.");
      if (property.category === "completed") return holdingDossier(property);
      return change(id, { category: "completed", construction_progress_pct: 100, occupancy_status: "vacant" });
    }
    // Merged on its own, because the spread below would replace the stored object whole: sending
    // only a new interest rate would otherwise wipe out the debt.
    const financing = { ...property.financing, ...asRecord(given.financing) };
    // Stored values stand in for what the request leaves out, so the reader checks a complete
    // property, not just the changed fields.
    const terms = readHolding({ ...property, ...given, financing });
    if (terms.deed_doc_id) requireDocument(store, seat, terms.deed_doc_id);
    const isLet = terms.category === "completed" && terms.occupancy_status === "tenanted";
    // The valuation gets today's date only if its figure changed; spreading `false` adds nothing.
    // A home that is no longer let, or not completed, loses both leases.
    return change(id, {
      ...terms,
      ...(terms.current_valuation_aed !== property.current_valuation_aed && { valuation_date: today() }),
      lease_info: isLet ? property.lease_info : undefined,
      running_lease: isLet ? property.running_lease : undefined,
    });
  });

  members.delete("/client/re/properties/:id", ({ seat, id }) => {
    // The record stays and is only marked; `of`, `all` and `require` then pass over it.
    managedProperties.change(store, own(seat, id).id, { deleted: true });
    return {};
  });

  members.post("/client/re/properties/:id/refresh-valuation", ({ seat, id }) => {
    const current_valuation_aed = askRegister(own(seat, id));
    // The register's answer is either a figure or, as text, the reason why there is none, which
    // becomes the refusal.
    if (typeof current_valuation_aed === "string") throw new Refusal(409, current_valuation_aed);
    return change(id, { current_valuation_aed, valuation_date: today() });
  });

  members.post("/client/re/properties/:id/initiate-disposal", ({ seat, id }) => {
    instructSale(store, seat, own(seat, id));
    return {};
  });

  members.post("/client/re/properties/:id/leases", ({ seat, id, given }) =>
    holdingDossier(recordLease(store, seat, id, given)),
  );

  members.patch("/client/re/leases/:id", ({ seat, id, given }) => {
    // The request names only the lease, so its home is sought among the seat's own. `leasesOf`
    // leaves out a running lease that has expired, so such a one isn't found.
    const home = managedProperties.of(store, seat).find((each) => leasesOf(each).some((lease) => lease.id === id));
    if (!home) throw new Refusal(404, "That lease is no longer there.");
    // The lease is written back to the place it came from, under its old id; terms that weren't
    // sent keep their stored values.
    const lease = home.lease_info?.id === id ? "lease_info" : "running_lease";
    managedProperties.change(store, home.id, { [lease]: { id, ...readLease({ ...home[lease], ...given }) } });
    return {};
  });

  members.post("/client/re/properties/:id/cashflows", ({ seat, id, given }) => {
    const { cashflows } = own(seat, id);
    const entry = readCashflow(given);
    // An entry that equals a stored one in every field isn't added again, so a repeated request
    // doesn't count the amount twice.
    const isKnown = cashflows.some((each) => JSON.stringify(each) === JSON.stringify(entry));
    if (!isKnown) managedProperties.change(store, id, { cashflows: [...cashflows, entry] });
    return {};
  });

  members.post("/client/re/properties/:id/milestones", ({ seat, id, given }) => {
    const property = own(seat, id);
    const { category, milestones } = property;
    if (category !== "off_plan") throw new Refusal(409, `${nameOf(property)} is paid for: it has no instalments.`);
    const milestone = readMilestone(given);
    // Name, day and amount tell instalments apart; a different percentage or trigger alone doesn't
    // make a new one.
    const isKnown = milestones.some(
      (each) =>
        each.milestone_name === milestone.milestone_name &&
        each.due_date === milestone.due_date &&
        each.amount_aed === milestone.amount_aed,
    );
    // The id can stay empty: `whole` derives it from the home and the position, so the third of
    // PRP-1001 becomes PRP-1001-M3. Adding at the end keeps the ids of the earlier ones.
    return isKnown ? holdingDossier(property) : change(id, { milestones: [...milestones, { id: "", ...milestone }] });
  });

  members.patch("/client/re/milestones/:id", ({ seat, id, given }) => {
    if (given.status !== "paid") throw new Refusal(400, "An instalment can only be marked as paid.");
    return holdingDossier(payMilestone(store, seat, id, given.paid_at));
  });
};
