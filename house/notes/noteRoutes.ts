/*
 * Serves the notes to signed-in members: listing, writing, changing, versions, reminders, the
 * assistant and the search for what a note can be about. The routes read a request into a partial
 * note and leave storing and access to `./notes`. A route for an existing note fetches it through
 * `requireNote` first, which refuses a seat that may not read it. Notes go out through `shown`, or
 * as a few picked members in the reminders.
 */
import { isHouseRole } from "../../src/session/houseRoles";
import { asNumber, asRecord, asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import { listSeats, type Seat } from "../accounts";
import { findListing, searchListings } from "../homes/listings";
import type { Kept } from "../jsonRecords";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import { slug } from "../slug";
import type { Store } from "../store";
import { assistNote } from "./assistNote";
import {
  changeNote,
  createNote,
  findNotes,
  type Note,
  readNoteChange,
  readNoteVisibility,
  remindersOf,
  requireNote,
} from "./notes";

const MOST_LINKS = 8;

/**
 * Leaves out the author's account, the firm and the versions, which have a route of their own.
 * `by_me` tells the reader what the account id would have told.
 */
const shown = ({ account_id, org_id: _org, versions: _versions, ...note }: Kept<Note>, seat: Seat) => ({
  ...note,
  by_me: account_id === seat.account_id,
});

/** A filter counts when the request names it. */
const isWanted = (note: Note, { client_id, asset_id, project_id, follow_up, completed }: ReplyRecord) =>
  (!client_id || note.client_id === client_id) &&
  (!asset_id || note.asset_id === asset_id) &&
  (!project_id || note.project_id === project_id) &&
  (!follow_up || (note.follow_up && !note.completed)) &&
  (!completed || note.completed);

/** A note that was written beside a listing belongs to it. */
function readListingLink(store: Store, given: ReplyRecord): Partial<Note> {
  const { type, id, label } = asRecord(given.link);
  if (type !== "listing") return {};
  // The title is the link's label, else the listing's own title, else "Untitled".
  return { asset_id: asText(id), title: asText(label) || findListing(store, asText(id))?.title || "Untitled" };
}

interface Link {
  id: string;
  label: string;
}

/** The House's people see every client, a client those of their own firm. */
const mayName = (seat: Seat, client: Seat) =>
  isHouseRole(seat.role) ||
  client.account_id === seat.account_id ||
  (client.org_id !== "" && client.org_id === seat.org_id);

/** What a note can be about: clients, homes, and projects that are being built. */
const linkSearches: Record<string, (store: Store, seat: Seat, query: string) => Link[]> = {
  // Reference and name are searched as one text, so a query may run from one into the other.
  client: (store, seat, query) =>
    listSeats(store)
      .filter((client) => client.role === "client" && mayName(seat, client))
      .filter(({ ref, name }) => `${ref} ${name}`.toLowerCase().includes(query.toLowerCase()))
      .map(({ ref, name }) => ({ id: ref, label: name })),
  // The community and reference in the label tell homes with the same title apart.
  asset: (store, _seat, query) =>
    searchListings(store, query, MOST_LINKS).map(({ ref, title, community }) => ({
      id: ref,
      label: `${title}, ${community} · ${ref}`,
    })),
  project: (store, _seat, query) => {
    // Searched without a limit, since many homes can fall away here or share a project; the route
    // cuts the list afterwards.
    const building = searchListings(store, query).filter(({ tenure }) => tenure === "offplan");
    // Keyed by the project's slug, so a project with several homes appears once.
    const labels = new Map(building.map(({ project, community }) => [slug(project), `${project}, ${community}`]));
    return Array.from(labels, ([id, label]) => ({ id, label }));
  },
};

/** Notes with their versions, links and assistant. */
export const noteRoutes: Routes = ({ members }, { store }) => {
  // `findNotes` has already dropped what the seat may not read, so the filters only narrow its
  // result.
  members.get("/notes", ({ seat, given }) =>
    findNotes(store, seat, asText(given.q))
      .filter((note) => isWanted(note, given))
      .map((note) => shown(note, seat)),
  );

  members.get("/notes/reminders", ({ seat }) =>
    Object.fromEntries(
      Object.entries(remindersOf(store, seat)).map(([group, notes]) => [
        group,
        notes.map(({ id, title, client_id, asset_id, project_id, reminder_at }) => ({
          id,
          title,
          client_id,
          asset_id,
          project_id,
          reminder_at,
        })),
      ]),
    ),
  );

  members.post("/notes", (asked) => {
    const { seat, given } = asked;
    // Later parts win: a title in the request replaces the one from the listing. An undefined
    // visibility spreads to nothing, which leaves the default of `createNote`.
    const note = {
      ...readListingLink(store, given),
      ...readNoteChange(given),
      ...readNoteVisibility(store, seat, given.visibility),
    };
    return { ok: true, ...shown(createNote(store, asked, note), seat) };
  });

  members.patch("/notes/:id", (asked) => {
    const { seat, id, given } = asked;
    // Comes before the change is read, so a seat that may not read the note gets 404 and never the
    // 403 about its visibility.
    const note = requireNote(store, seat, id);
    // The note goes along so that its author and present visibility can be compared with what is
    // asked.
    const change = { ...readNoteChange(given), ...readNoteVisibility(store, seat, given.visibility, note) };
    return shown(changeNote(store, asked, note, change), seat);
  });

  // Stored oldest first and sent newest first; `toReversed` makes a copy and leaves the stored
  // order alone.
  members.get("/notes/:id/versions", ({ seat, id }) => requireNote(store, seat, id).versions.toReversed());

  members.post("/notes/:id/restore/:version", (asked) => {
    const { seat, id, given } = asked;
    const note = requireNote(store, seat, id);
    const version = note.versions.find(({ version_no }) => version_no === asNumber(given.version));
    if (!version) throw new Refusal(404, "That version is no longer there.");
    // Restoring is an ordinary change, so the old words become the newest version, and tags,
    // reminder and the rest stay as they are.
    return shown(changeNote(store, asked, note, { title: version.title, body: version.body }), seat);
  });

  members.post("/notes/assist", ({ given }) => ({
    suggestion: assistNote(store, asText(given.action), asText(given.text)),
  }));

  members.get("/notes/link-search", ({ seat, given }) => {
    const query = asText(given.q).trim();
    // `hasOwn` keeps a kind such as "constructor" from finding an inherited function.
    const search = Object.hasOwn(linkSearches, asText(given.kind)) && linkSearches[asText(given.kind)];
    if (!search) throw new Refusal(400, "A note is about a client, an asset or a project.");
    // Under two characters nothing is searched. The cut holds for clients and projects too, whose
    // searches set no limit themselves.
    return query.length < 2 ? [] : search(store, seat, query).slice(0, MOST_LINKS);
  });
};
