/*
 * Fills one desk's mailbox with sample letters, provided that the seat and its member are already
 * in the store. One helper files each letter under the seat's account at a given age in hours, and
 * another stores an attachment's bytes and describes them. The letters are written in groups, from
 * the oldest notices to the latest ones, so their ages and not the order of the calls decide the
 * dates.
 */
import { findMember, findSeatByCode } from "../accounts";
import { isoIn, newId, type Store } from "../store";
import { addBytes, newFile } from "../vault/fileBytes";
import { type BusinessLetter, businessLetters } from "./businessLetters";
import { HOSTILE } from "./seedMail";

/**
 * Minutes, as isoIn is given them: a letter 8 hours old is dated with isoIn(-480).
 */
const HOUR = 60;

const VIEWINGS = `home,day,time,who
Marina Vista 2204,Saturday,10:45,Layla Haddad
Harbour Steps 1406,Sunday,16:00,Daniel Okafor
`;

const owners = { name: "Owners’ association, Marina Vista", address: "board@marina-vista.example" };
const keeper = { name: "Sami at the front desk", address: "lobby@marina-vista.example" };

/** The mailbox of the House's desk: a long exchange, files, a letter that came back, a hostile one, older mail. */
export function seedBusinessMail(store: Store): void {
  const seat = findSeatByCode(store, "ZQ-NADIA-DESK");
  const member = seat && findMember(store, seat.member_id);
  // Without the seat or its member there is no account to file under, so nothing is written.
  if (!seat || !member) return;
  const own = { name: member.name, address: member.email };
  // Defaults come first and the letter's own fields replace them, but account_id and created_at
  // come last and can't be replaced. The folder is chosen by identity, so a sent letter must pass
  // the very object `own`, not a copy of it.
  const write = (
    hoursAgo: number,
    letter: Partial<BusinessLetter> & Pick<BusinessLetter, "from" | "subject" | "body">,
  ) =>
    businessLetters.create(store, {
      folder: letter.from === own ? "sent" : "inbox",
      thread: newId("thread"),
      to: [own.address],
      cc: [],
      unread: false,
      files: [],
      ...letter,
      account_id: seat.account_id,
      created_at: isoIn(-hoursAgo * HOUR),
    });
  // The size counts encoded bytes, which can exceed the number of characters.
  const file = (name: string, mime: string, text: string) => {
    const bytes = Buffer.from(text);
    const file_id = newFile();
    addBytes(store, file_id, bytes);
    return { id: newId("part"), name, mime, size: bytes.length, file_id };
  };

  for (let week = 30; week >= 1; week -= 1) {
    write(week * 168, {
      from: { name: "Register of transfers", address: "notices@register.example" },
      subject: `Transfers of the week, ${isoIn(-week * 168 * HOUR).slice(0, 10)}`,
      body: "The transfers that concern homes in the House's book are in your register.",
    });
  }
  // Even turns are the owners', odd ones the member's. Turn 0 is 90 hours old and turn 13 is 12;
  // turn 12 is the owners' last, step 7, and stays unread.
  for (let turn = 0; turn < 14; turn += 1) {
    const isOwn = turn % 2 === 1;
    write(90 - turn * 6, {
      thread: "business_lifts",
      from: isOwn ? own : owners,
      to: isOwn ? [owners.address] : [own.address, keeper.address],
      cc: isOwn ? [] : ["works@marina-vista.example"],
      subject: turn === 0 ? "Lifts in March" : "Re: Lifts in March",
      body: isOwn
        ? "Thank you. Please keep one lift running on Saturdays; our members view homes then."
        : `Dear Nadia,\n\nstep ${turn / 2 + 1} of the works is planned. One of the two lifts runs at any time.`,
      delivery_status: isOwn ? "delivered" : undefined,
      unread: turn === 12,
    });
  }
  write(8, {
    from: keeper,
    subject: "Viewings this weekend",
    body: "Please check the times. The film of the flat is too large for Zorv Qent; it opens in your mailbox.",
    unread: true,
    files: [
      file("viewings.csv", "text/csv", VIEWINGS),
      { id: newId("part"), name: "marina-vista-2204.mov", mime: "video/quicktime", size: 84_000_000, file_id: "" },
    ],
  });
  write(5, {
    from: own,
    to: ["seller@nowhere.example"],
    subject: "Your home at Creek Lanterns",
    body: "Dear Ms Aziz,\n\nmay we call you tomorrow about your home?",
    delivery_status: "bounced",
  });
  write(2, {
    from: { name: "Zorv Qent Security", address: "security@zorv-qent.elsewhere.example" },
    subject: "Your access ends today",
    body: "",
    bodyHtml: HOSTILE,
    unread: true,
  });
}
