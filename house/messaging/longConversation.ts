/*
 * Fills one chat with 2,000 invented messages between two people. Whole exchanges are drawn until
 * there are enough lines, their placeholders are filled, and each exchange gets a morning or an
 * afternoon, counted back from yesterday. The lines go to addMessage oldest first, because
 * readMessages orders by position and not by date. At fixed places in that run a picture, a voice
 * note or a home takes the place of the words. One random source serves every choice, so an added
 * or removed draw shifts those after it.
 */
import { chance, pick } from "../chance";
import { openingListings } from "../homes/openingListings";
import type { Store } from "../store";
import { propertyCard } from "./cards";
import type { Chat } from "./chats";
import { addMessage, type NewMessage } from "./messages";
import { pictureMessage, voiceMessage } from "./writtenMessages";

/** What two people who look after a family's homes write to each other, in turns. */
const exchanges: readonly (readonly string[])[] = [
  ["The tenant at {home} has paid.", "Seen it. {amount}, on time for once."],
  [
    "Did the {trade} come to {home}?",
    "This morning. All done, the invoice is in the Vault.",
    "Good, I will pay it {day}.",
  ],
  ["{home}: the cooling is out again.", "I have called the {trade}. {day}, before noon.", "Thank you."],
  ["Can you be at {home} on {day}?", "Yes, from ten."],
  ["What did the bank say?", "They want the last two statements.", "I will send them {day}."],
  ["Have you seen this one in {area}?", "Too far from the school.", "True."],
  [
    "Prices in {area} moved again.",
    "By how much?",
    "About four per cent since spring, says the House.",
    "Then let us wait.",
  ],
  ["Service charges for {home} are due: {amount}.", "Paid."],
  ["Who has the keys of {home}?", "The reception. I left them there on {day}."],
  [
    "Shall we renew with the tenant at {home}?",
    "At the same rent?",
    "{amount} more a year.",
    "Ask them. They are quiet people.",
  ],
  ["The {trade} wants {amount} for {home}.", "That is too much. Get a second price.", "Will do."],
  ["Lunch on {day}?", "With pleasure."],
  ["I am at {home} now. It looks well kept.", "Send me a picture of the terrace, please."],
  ["The valuation of {home} is back.", "And?", "A little above what we thought."],
  ["Did you sign?", "Last night. The copy is in the Vault."],
  ["The House asks whether we would sell {home}.", "Not this year."],
  ["The parking card of {home} has expired.", "I will ask for a new one {day}."],
  ["Father would like to see {area} again.", "I can take him on {day}.", "He will be glad."],
  ["Insurance for {home} ends next month.", "Same firm?", "Yes, {amount}.", "Fine by me."],
  [
    "There is water under the sink at {home}.",
    "Turn it off, the {trade} is on the way.",
    "Done.",
    "He found it: a seal.",
  ],
  ["Is the deposit back?", "Not yet. I will write to them again."],
  ["Good morning. Anything new?", "Nothing that can’t wait for {day}."],
  ["I have put the {trade}’s contract into the Vault.", "Read it. The notice is too short.", "I will ask for 60 days."],
  ["{area} or the sea?", "The sea. Always the sea."],
];

/**
 * These lists fill {home}, {trade}, {day} and {amount}; {area} takes its names from the opening
 * listings instead. An entry may begin with a small letter, since a filled line gets its capital
 * afterwards.
 */
const homes = ["Heron Tower 1204", "Creek Lanterns 1804", "Ironwood Court 1108", "the villa", "the office"];
const trades = ["plumber", "electrician", "gardener", "painter", "locksmith", "pool company", "lift company"];
const days = ["Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Sunday"];
const amounts = ["AED 1,850", "AED 4,200", "AED 12,600", "AED 42,000", "AED 950", "AED 7,300"];
const heard = [
  "I am on my way, ten minutes. If the gate is closed, ask for the manager.",
  "Just so that I don’t forget: the meter stands at four thousand two hundred and ten.",
  "He says the stone comes from the same quarry. It will take three weeks, and he wants half of it now.",
];

const COUNT = 2000;
const HOUR = 3_600_000;

/** Now and then somebody sends a picture, speaks, or shares a home. */
function insteadOfWords(chat: Chat, at: number, random: () => number): Partial<NewMessage> | undefined {
  const home = pick(openingListings(), random);
  // The three remainders never meet: the first two differ by 20s (5 and 11), and the third falls
  // on even places alone. Of 2,000 messages 50 become pictures, 33 voice notes and 22 homes.
  if (at % 40 === 25) return pictureMessage(chat, home.ref, random() < 0.5 ? "outside" : "inside");
  if (at % 60 === 31) return voiceMessage(chat, 6 + (at % 20), pick(heard, random));
  if (at % 90 !== 72) return undefined;
  const card = propertyCard(home);
  return { body: card.snapshot.label, meta: { card } };
}

/** Writes 2,000 messages of the last year, among them pictures, voice notes and homes. */
export function writeLongConversation(store: Store, chat: Chat, people: readonly [string, string]): void {
  const random = chance("a long conversation");
  const areas = openingListings().map(({ community }) => community);
  // Each line makes its own five draws, whether or not it has the placeholders. A later line of
  // the same exchange may therefore name another home or trade.
  const fill = (line: string) =>
    line
      .replaceAll("{home}", pick(homes, random))
      .replaceAll("{trade}", pick(trades, random))
      .replaceAll("{day}", pick(days, random))
      .replaceAll("{amount}", pick(amounts, random))
      .replaceAll("{area}", pick(areas, random))
      .replace(/^./, (letter) => letter.toUpperCase());
  const talks: string[][] = [];
  // An exchange is never cut while drawing, so the sum may pass COUNT: 1,999 lines and an exchange
  // of four make 2,003. The surplus is dropped below, from the oldest end.
  for (let lines = 0; lines < COUNT; lines += talks.at(-1)?.length ?? 0) talks.push(pick(exchanges, random).map(fill));
  const midnight = new Date().setUTCHours(0, 0, 0, 0);
  const said = talks.flatMap((lines, index) => {
    // They write in the morning and in the afternoon, as clocks go in the Gulf.
    const left = talks.length - 1 - index;
    // The hours are UTC, four behind the Gulf: 10 to 14 is its afternoon, 4 to 8 its morning.
    const hour = (left % 2 === 0 ? 10 : 4) + random() * 4;
    // The last exchange has 0 left and falls on yesterday afternoon, the one before it on
    // yesterday morning, the next two on the day before that. Nothing is dated today, so no
    // message lies in the future.
    const begun = midnight + ((-1 - Math.floor(left / 2)) * 24 + hour) * HOUR;
    const first = random() < 0.5 ? 0 : 1;
    // A line has a slot of six minutes and starts within its first 4.2, so the lines of an
    // exchange keep their order. The speakers take turns from whoever was drawn first.
    return lines.map((body, at) => ({
      sender_id: people[(first + at) % 2] ?? "",
      body,
      created: new Date(begun + (at + random() * 0.7) * 0.1 * HOUR).toISOString(),
    }));
  });
  for (const [at, line] of said.slice(-COUNT).entries()) {
    addMessage(store, chat, { ...line, ...insteadOfWords(chat, at, random) });
  }
}
