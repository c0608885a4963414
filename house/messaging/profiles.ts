/*
 * Keeps a photo and a presence setting for each account and serves both to members. A profile
 * record exists only after the first change; until then `profileOf` answers with the blank one.
 * Uploading stores the bytes under a new file id and points the profile at it, and the photo route
 * follows that id back to the bytes.
 */
import { jsonRecords } from "../jsonRecords";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import type { Store } from "../store";
import { addBytes, newFile, readBytes } from "../vault/fileBytes";
import { sendFile } from "../vault/sendFile";
import { membersAround } from "./chats";
import { readDataUrl } from "./dataUrl";

/**
 * In bytes: 5,242,880.
 */
const LARGEST_PHOTO = 5 * 1024 * 1024;

/** How a seat appears to those it writes with; known by its account. */
interface Profile {
  /**
   * The id of the stored file; empty while there is no photo.
   */
  photo: string;
  mime: string;
  /** Whether others see when it is here. */
  shows_presence: boolean;
}

const profiles = jsonRecords<Profile>("messaging profile");
/**
 * Presence is shown unless the member has changed it.
 */
const blank: Profile = { photo: "", mime: "", shows_presence: true };

export const profileOf = (store: Store, accountId: string): Profile => profiles.find(store, accountId) ?? blank;

/**
 * The record's own id is the account id, which is what lets `find` and `change` work by account. A
 * first change of `shows_presence` alone creates a record with an empty photo and mime.
 */
export function changeProfile(store: Store, accountId: string, changes: Partial<Profile>): void {
  if (profiles.find(store, accountId)) profiles.change(store, accountId, changes);
  else profiles.create(store, { ...blank, ...changes, id: accountId, account_id: accountId });
}

/**
 * The photo's id in the query gives each upload a new address, so a browser does not go on showing
 * the picture it cached under the old one.
 */
const addressOf = (accountId: string, photo: string) => `/messaging/profile/avatar/${accountId}?of=${photo}`;

/** Tells the address of anybody's photo; undefined without one. */
export function avatarsOf(store: Store): (accountId: string) => string | undefined {
  // Reads all profiles once, and the returned function only looks into this map. Photos changed
  // later need a new call.
  const photos = new Map(profiles.all(store).flatMap(({ id, photo }) => (photo ? [[id, addressOf(id, photo)]] : [])));
  return (accountId) => photos.get(accountId);
}

export const profileRoutes: Routes = ({ members }, { store }) => {
  members.get("/messaging/profile", ({ seat: { account_id }, member }) => ({
    account_id,
    name: member.name,
    avatar_url: avatarsOf(store)(account_id),
    privacy: { online: profileOf(store, account_id).shows_presence },
  }));

  members.post("/messaging/profile/avatar", ({ seat: { account_id }, given }) => {
    const { mime, bytes } = readDataUrl(given.image, LARGEST_PHOTO);
    if (!mime.startsWith("image/")) throw new Refusal(415, "A profile photo is a picture.");
    const photo = newFile();
    // Bytes and profile are written together, so that no profile points at a file without bytes.
    store.inTransaction(() => {
      addBytes(store, photo, bytes);
      changeProfile(store, account_id, { photo, mime });
    });
    return { avatar_url: addressOf(account_id, photo) };
  });

  // Only people who write with each other see each other.
  members.get("/messaging/profile/avatar/:id", ({ seat, id, reply }) => {
    // One's own photo needs no shared conversation.
    const isKnown = id === seat.account_id || membersAround(store, seat).some(({ account_id }) => account_id === id);
    const { photo, mime } = profileOf(store, isKnown ? id : "");
    // A person whom the member does not write with gets the same answer as one without a photo.
    if (!photo) throw new Refusal(404, "There is no such photo.");
    return sendFile(reply, { bytes: readBytes(store, photo), mime });
  });
};
