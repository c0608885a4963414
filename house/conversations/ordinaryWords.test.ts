/*
 * Five tables put whole conversations to one shared terminal and check what comes of the last
 * thing said: the search it leaves, the sale it drafts, the panel it opens, the calendar's reply
 * or the words of the answer. Four go through `say`, which cuts a row at " | ", takes off a
 * leading "[po] " and picks the corporate or the real estate side by it. The calendar table hands
 * its pieces to `terminal.order` instead. Since the terminal stays open throughout, what one row
 * writes may still be there for a later one, so rows are not freely movable.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import type { HomeWish } from "../../src/chat/intents/homeWish";
import { asText } from "../../src/session/requests/replyFields";
import { openTestTerminal } from "./testTerminal";

/** What most members type, as they type it. " | " parts what is said one after the other; what comes of the last counts. */

let terminal: Awaited<ReturnType<typeof openTestTerminal>>;
// Runs once before the first table, and the tests wait for it. Opening a terminal for each row
// instead would give every row a new one, and rows that lean on an earlier entry would lose it.
beforeAll(async () => {
  // The seat matters to the expected answers: the greeting by name, the flat at Opera Court, the
  // villa in Frond House and the disposal DP-1001 all belong to whoever is signed in here. Another
  // code would need other expectations.
  terminal = await openTestTerminal("ZQ-LAYLA-FAMILY");
});
// The arrow hands back what `close` returns, so if that is a promise the runner waits for it
// before it leaves the file.
afterAll(() => terminal.close());

/** "[po]" says it at the Private Office. */
const say = (said: string) =>
  terminal.converse(said.replace("[po] ", "").split(" | "), said.startsWith("[po]") ? "corporate" : "real_estate");

/**
 * Divides without rounding, so 2,000,000 reads "2m", 7,420,000 reads "7.42m" and 900,000 reads
 * "0.9m". A price that is off by a little therefore shows in the text and fails the row.
 */
const millions = (amount: number) => `${amount / 1_000_000}m`;
/** A search in a few words: "villa, Dubai Hills, 5 beds, to 9m". */
const inShort = ({ type, community, beds, priceLeast, priceMost, readiness, purpose }: HomeWish) =>
  [
    type,
    community.replace(" Estate", ""),
    beds !== undefined && `${beds} beds`,
    priceLeast && `from ${millions(priceLeast)}`,
    priceMost && `to ${millions(priceMost)}`,
    readiness,
    purpose,
  ]
    .filter(Boolean)
    .join(", ");

// A bare price counts as a ceiling: "AED 2 million" gives "to 2m", and "below 5" after a search
// for villas gives "to 5m". A later piece changes only what it names, so "what about Business
// Bay?" keeps the apartment and its 2 beds, whereas "Homes in Dubai Hills" begins anew and drops
// the villa. A place that is refused goes and the other stays. Wanting to buy adds "purchase";
// looking for something to invest in does not.
test.each([
  ["Show me property in Dubai Marina", "Dubai Marina"],
  ["Show me property under 2 million", "to 2m"],
  ["Show me property less than 2 million", "to 2m"],
  ["Show me property AED 2 million", "to 2m"],
  ["Show me property ready to move in", "ready"],
  ["can you show me villas in Dubai Hills?", "villa, Dubai Hills"],
  ["looking for a villa in dubai hills", "villa, Dubai Hills"],
  ["Do you have any townhouses in Arabian Ranches?", "townhouse, Arabian Ranches"],
  ["Im looking for a property to invest in, budget 2 million", "to 2m"],
  ["Any new villas this week?", "villa"],
  ["We are moving to Dubai in March and need a 4 bedroom villa", "villa, 4 beds"],
  ["studio in jvc", "Jumeirah Village Circle, 0 beds"],
  ["Kindly share available properties in Palm Jumeirah", "Palm Jumeirah"],
  ["show me appartments in dubai marina", "apartment, Dubai Marina"],
  ["Are there any ready to move in apartments in Business Bay", "apartment, Business Bay, ready"],
  ["Show me off plan projects", "offplan"],
  ["What is available in Dubai Marina?", "Dubai Marina"],
  ["show me property that is ready", "ready"],
  ["I'm after a family home, 4 beds, somewhere quiet", "4 beds"],
  ["Is there anything under 1 million?", "to 1m"],
  ["I'm looking for a place in Downtown", "Downtown Dubai"],
  ["Projects in JVC", "Jumeirah Village Circle"],
  ["I need to see some villas", "villa"],
  ["I'm thinking of buying a villa", "villa, purchase"],
  ["I want to buy my first apartment in JVC", "apartment, Jumeirah Village Circle, purchase"],
  ["Show me villas in Dubai Hills | only with 5 bedrooms", "villa, Dubai Hills, 5 beds"],
  ["a villa or townhouse in Arabian Ranches up to 6m", "villa, townhouse, Arabian Ranches, to 6m"],
  [
    "villas and townhouses in Arabian Ranches | below 5 | and in JVC?",
    "villa, townhouse, Jumeirah Village Circle, to 5m",
  ],
  ["Show me villas in Arabian Ranches | and in Dubai Hills?", "villa, Dubai Hills"],
  ["Show me villas in Arabian Ranches | Homes in Dubai Hills", "Dubai Hills"],
  ["Show me 2 bed apartments in Downtown | what about Business Bay?", "apartment, Business Bay, 2 beds"],
  ["Show me 2 bed apartments in Downtown | actually make it 3 bedrooms", "apartment, Downtown Dubai, 3 beds"],
  ["3 bed villa | arabian ranches | 5m max", "villa, Arabian Ranches, 3 beds, to 5m"],
  ["Show me villas in Dubai Hills | ok and apartments?", "apartment, Dubai Hills"],
  ["Show me villas in Dubai Hills | Actually an apartment", "apartment, Dubai Hills"],
  ["apartments in marina | my husband prefers a penthouse", "penthouse, Dubai Marina"],
  ["Show me flats in JLT | sorry, I meant JVC", "apartment, Jumeirah Village Circle"],
  ["Find me a 2 bed flat in Marina | under 3 million", "apartment, Dubai Marina, 2 beds, to 3m"],
  [
    "villas in Dubai Hills or Arabian Ranches up to 9 million | We don't want to live in Dubai Hills",
    "villa, Arabian Ranches, to 9m",
  ],
  ["Looking for a villa | my budget is 8 million", "villa, to 8m"],
  ["looking for a flat | marina", "apartment, Dubai Marina"],
  ["Show me villas | It should be in Dubai Hills", "villa, Dubai Hills"],
  ["Show me 2 bed apartments in Downtown | Actually in Business Bay", "apartment, Business Bay, 2 beds"],
  ["apartments in downtown | not more than 3m", "apartment, Downtown Dubai, to 3m"],
  ["Show me townhouses | with 3 bedrooms and a maids room", "townhouse, 3 beds"],
  ["Show me homes under 3 million | in Business Bay", "Business Bay, to 3m"],
  ["Show me villas in Dubai Hills | show me everything", ""],
  ["Show me homes in Dubai Marina | start again", ""],
  ["I need to sign something", ""],
  ["I live in Business Bay", ""],
])("%j looks for %j", async (said, search) => {
  // The whole text must be equal, so a detail too many fails just as one too few does. `inShort`
  // writes the parts in a fixed order, whatever the order of speaking: "3 bed villa | arabian
  // ranches | 5m max" becomes "villa, Arabian Ranches, 3 beds, to 5m". Beds are tested against
  // undefined and not for truth, which is why a studio still shows as "0 beds". " Estate" is cut
  // from a community, so rows write "Dubai Hills".
  expect(inShort((await say(said)).search)).toBe(search);
});

/** The card of a sale in a few words. */
const SALE = ["asset_class", "community", "building", "unit_no", "beds", "size_sqft", "asking_price_aed"];
test.each([
  ["I want to sell my apartment", "residential"],
  ["List my flat", "residential"],
  ["list my villa for 8 million", "villa, 8000000"],
  ["sell my apartment for 2.4m", "residential, 2400000"],
  ["Sell my studio in JVC 900k", "residential, JVC, 0, 900000"],
  ["Sell my flat Marina Gate 950 SQFT", "residential, Marina Gate, 950"],
  ["I want to sell my apartment Heron Tower 1204 for 2.4 million", "residential, Heron Tower, 1204, 2400000"],
  ["Can you advertise my villa?", "villa"],
  ["Please list my flat in JVC for sale", "residential, JVC"],
  ["Put my 2-bed apartment on the market for 3.1 million", "residential, 2, 3100000"],
  ["Me and my husband want to sell our flat", "residential"],
  ["I want to put my villa on the market", "villa"],
  ["I want to sell my 2 bedroom apartment in Downtown, asking 3.2 million", "residential, Downtown, 2, 3200000"],
  ["I want to let you know that I'm selling my flat", "residential"],
  ["I want to sell my apartment | for 2.4 million", "residential, 2400000"],
  ["sell my appartment in marina", "residential, Marina"],
  ["I want to sell my apartment | JLT", "residential, JLT"],
  ["I want to sell Heron Tower 1204", "residential, Heron Tower, 1204"],
  ["I want to sell my flat | the one in JBR", "residential, JBR"],
  ["I want to sell my flat | who will handle it? | thank you | it's in Meydan", "residential, Meydan"],
  [
    "I want to sell my flat in JVC rented at 90k, for 1.3m | what are your fees? | make it 1.2m",
    "residential, JVC, 1200000",
  ],
  ["I want to sell my flat | in JVC | no, in Meydan", "residential, Meydan"],
  ["sell my flat for 2.1m | the kitchen is new and very bright | 2 beds | hmm make it 2.2m", "residential, 2, 2200000"],
  ["List my villa | 5 bedrooms, Dubai Hills, 9 million", "villa, Dubai Hills, 5, 9000000"],
  ["Sell my villa in Meydan | I'm asking 9m before the summer", "villa, Meydan, 9000000"],
  ["I want to sell my furnished flat in JVC for 1.5 million but I would take 1.4 million", "residential, JVC, 1500000"],
  ["Sell my flat for 1.5m, I'd accept 1.4m", "residential, 1500000"],
  ["Sell my flat, I would take 1.4 million for it", "residential, 1400000"],
  ["I want to sell my flat in JVC for 1.5 million | I would take 1.4 million", "residential, JVC, 1500000"],
  ["I want to sell my flat in JVC with a mortgage of 400k, I want at least 1.2 million", "residential, JVC, 1200000"],
  ["I want to sell my flat in JVC with a mortgage of 400k, I would take 1.2 million", "residential, JVC, 1200000"],
  ["I want to sell the flat I bought for 1.1 million in 2020, minimum 1.5 million", "residential, 1500000"],
])("%j drafts the sale of %j", async (said, sale) => {
  // Only the card that comes with the last reply counts, so a draft begun in the first piece must
  // still be carried by the answer to the last one.
  const { card } = await say(said);
  // Checked before the fields, so that a missing card or one for another capability fails here by
  // its name and not as a puzzling difference between two lists of values.
  expect(card?.capability_id).toBe("client.disposals.submit");
  // Values follow the order of SALE and empty ones drop out, so "Sell my flat Marina Gate 950
  // SQFT" becomes "residential, Marina Gate, 950" with no gap for the community or the unit.
  // Filtering comes after `asText`, since the text "0" of a studio passes where the number 0 would
  // be dropped. Arguments of the card that SALE does not name are not compared, so a new field
  // needs its name there before a row can expect it.
  expect(
    SALE.map((name) => asText(card?.args?.[name]))
      .filter(Boolean)
      .join(", "),
  ).toBe(sale);
});

test.each([
  ["open my deal room", "deals"],
  ["Kindly open my deal room", "deals"],
  ["hi | open my deal room", "deals"],
  ["Show me my calendar please", "calendar"],
  ["show my viewings", "calendar"],
  ["messages", "messages"],
  ["What can you do? | ok show me my calendar", "calendar"],
  ["can you open my emails", "email"],
  ["where are my messages", "messages"],
  ["any new messages?", "messages"],
  ["open my calendar | and my messages", "messages"],
  ["I want to see my invitations", "invitations"],
  ["Show notifications", "notices"],
  ["show my requirements", "requirements"],
  ["Open my mandate", "mandates"],
  ["Open sell or dispose of an asset", "disposal_mandate"],
  ["Show me my properties", "portfolio"],
  ["my portfolio", "portfolio"],
  ["take me to my portfolio", "portfolio"],
  ["List our properties please", "portfolio"],
  ["my properties", "portfolio"],
  ["Show me property listings", "zqlistings"],
  ["show me property heron tower", "zqlistings"],
  ["Open the Fairway Gardens deal", "deals"],
  ["open my account", "account"],
  ["where do I find my contracts", "signatures"],
  ["schedule a meeting with Omar next Tuesday at 10", "shared_meetings"],
  ["Show my documents", "documents"],
  ["can you show me my documents?", "documents"],
  ["show me the lease for Heron Tower", "documents"],
  ["I want to buy a property in Dubai", "chat_operation"],
  ["I want to buy a 3 bedroom in Dubai Marina", "chat_operation"],
  ["I want to buy a place in JVC", "chat_operation"],
  ["Find me a 3 bedroom in JVC", "zqlistings"],
  ["Show me apartments in Downtown | open the first one", "zqlistings"],
])("%j opens %j", async (said, panel) => {
  const { opened } = await say(said);
  // A custom panel is known by its key. Whatever else was opened counts as "documents", whichever
  // type it has, so those rows do not tell one such type from another. When nothing was opened the
  // expression stays undefined, and the row fails because every panel here is a named one.
  expect(opened?.type === "custom" ? opened.key : opened && "documents").toBe(panel);
});

/** It is Wednesday, 9 December 2026. */
test.each([
  ["School meeting 8:30 on Tuesday", /Scheduled "School meeting" on 2026-12-15 at 08:30/],
  ["gym friday 7am", /Scheduled "Gym" on 2026-12-11 at 07:00/],
  ["Dentist on the 4th at 9.30am", /Scheduled "Dentist" on 2027-01-04 at 09:30/],
  ["flight to London 3 Jan 02:15", /Scheduled "Flight to London" on 2027-01-03 at 02:15/],
  ["doctor on the 3rd floor tomorrow 9am", /Scheduled "Doctor on the 3rd floor" on 2026-12-10 at 09:00/],
  ["call with Omar 3pm", /^Shall I add “Call with Omar” .* at 15:00\?$/],
  ["meeting with accountant from 10 to 11 on wednesday", /^Shall I add .* on 2026-12-16 at 10:00 until 11:00\?$/],
  ["video call with Farah on Monday at 11", /^Shall I add “Video Consultation — Farah” on 2026-12-14 at 11:00\?$/],
  ["Coffee with Lena tomorrow at 4 | ok", /Scheduled "Coffee with Lena" on 2026-12-10 at 16:00/],
  ["Coffee with Lena tomorrow at 4 | make it 5pm", /Scheduled "Coffee with Lena" on 2026-12-10 at 17:00/],
  ["dinner friday | at 7.30", /Scheduled "Dinner" on 2026-12-11 at 19:30/],
  ["is sunday free? | block it", /^Shall I add .* on 2026-12-13 \(All Day\)\?$/],
  ["haircut on Wednesday | at 5pm", /“?Haircut”?.* on 2026-12-16 at 17:00/],
  ["block 4 january", /Blocked 2027-01-04 \(All Day/],
  ["Block Monday morning", /^Shall I add .* on 2026-12-14 at 09:00 until 13:00\?$/],
  ["lunch with Sara Tuesday 1pm | cancel it", /^Remove Lunch with Sara\?$/],
  ["dentist tuesday 4pm | thanks", /Scheduled "Dentist" on 2026-12-15 at 16:00/],
  ["cancel the dentist", /^Remove Dentist\?$/],
  ["what's on friday? | and saturday", /In your calendar on 12 Dec 2026/],
  ["cancel it", /^What is to go\?/],
  ["Move the dentist to Tuesday", /delete it there, then write it anew/],
  ["am i free on tuesday at 3", /your calendar on 15 Dec 2026/],
])("above the calendar, %j is met with %s", async (said, reply) => {
  // A day already past moves on: the 4th becomes 4 January 2027, and "on wednesday", said on a
  // Wednesday, means the 16th. Hours without am or pm follow the occasion: coffee at 4 is 16:00
  // and dinner at 7.30 is 19:30, but a school meeting at 8:30 stays in the morning. "cancel the
  // dentist" names an entry its own row does not write, while the row above it does, so keep the
  // two in that order. "cancel it" alone finds nothing to point to.
  expect(await terminal.order(said.split(" | "))).toMatch(reply);
});

test.each([
  ["hi", /Good to hear from you, Layla/],
  ["merry christmas", /Good to hear from you, Layla/],
  ["thank you so much", /With pleasure/],
  ["what is available in Dubai Marina?", /homes of ours in Dubai Marina fit/],
  ["anything in city walk?", /no homes in City Walk/],
  ["tell me about Fairway Gardens", /^That is the 4-bedroom villa in Fairway Gardens/],
  ["What can I buy for 1.5m in Marina?", /homes of ours in Dubai Marina fit/],
  ["penthouse palm jumeirah", /Nothing of the House’s own fits that in Palm Jumeirah/],
  ["I want to rent an apartment in Dubai Marina", /no homes to let in Dubai Marina/],
  ["apartment to let in downtown", /no homes to let in Downtown Dubai/],
  ["Show me villas in Dubai Hills | for rent", /no homes to let in Dubai Hills Estate/],
  ["Show me villas in Dubai Hills | What do homes there rent for?", /median rent/],
  ["What's the rent for a 2 bed in Marina?", /median rent of a home with 2 bedrooms in Dubai Marina/],
  ["Show me homes in Dubai Marina | show me more", /homes of ours in Dubai Marina fit/],
  ["What's on the market in Dubai Hills?", /homes of ours in Dubai Hills Estate fit/],
  ["how much would I pay monthly on a 2 million apartment", /counsel line/],
  ["Show me apartments in Downtown | how big is the first one?", /sq ft, \d bedrooms/],
  ["Show me villas on the Palm | book a viewing", /Its page is open\. “Book a Viewing” there/],
  ["Show me villas on the Palm | can I visit the first one?", /“Book a Viewing” on its page/],
  ["Show me villas on the Palm | I want to buy ZQ-2226", /Its page is open\. “Buy Property” there/],
  ["Show me villas on the Palm | put the first one on my shortlist", /Its page is open\. “Save Property” there/],
  ["What is on my shortlist?", /^“Saved” above the listings/],
  ["add this to my shortlist", /^Which home do you mean\? “Save Property”/],
  ["I want to sell my apartment | or should I rent it out?", /In 5 years keeping comes to AED/],
  ["hi there, I'm new here", /^Good to hear from you/],
  ["We want to sell our townhouse in Mudon. It has 4 bedrooms. What do you need from us?", /^I have drafted the sale/],
  ["Show my shortlist", /^“Saved” above the listings/],
  ["Show me villas on the Palm | which is the biggest?", /I would begin with the 6-bedroom villa .*8,400 sq ft/],
  ["Show me villas on the Palm | I don't like the first one", /^Which home shall I look for instead\?/],
  ["Show me homes in Heron Tower | what floor is the second one on?", /It is on floor \d+\.$/],
  ["villas in Dubai Hills | something bigger | the biggest", /^Several homes of ours in Dubai Hills Estate fit/],
  ["villas in Dubai Hills | the cheapest one, is it free?", /I would begin with the 3-bedroom villa .*7\.42/],
  ["Show me villas on the Palm | what is the biggest risk?", /^On that I would rather not guess/],
  ["Show me the cheaper villas in Dubai Hills", /homes of ours in Dubai Hills Estate fit/],
  ["Show me villas on the Palm | which one is bigger?", /^Side by side/],
  ["Show me villas on the Palm | what's nearby?", /^In Palm Jumeirah I would begin with/],
  ["I want to make an offer", /Which home do you mean\?/],
  ["tell me more about the second one", /^Which home do you mean\?$/],
  ["what time is it?", /^On that I would rather not guess/],
  ["What do homes in Dubai Marina cost? | and the rent?", /^The median rent of a home in Dubai Marina/],
  ["What did I pay for Opera Court?", /^You bought Opera Court 2406 on .* for AED/],
  ["When do I sign for Palmera Lane?", /^- DR-\d+, Palmera Lane .*: its contract waits to be signed/],
  ["Good restaurants near Opera Court?", /^In Downtown Dubai I would begin with/],
  ["Homes for a family with two small children", /Three short answers/],
  ["What are prices like in Dubai Marina?", /Dubai Marina/],
  ["Will rents fall in JVC?", /^The median rent/],
  ["marina or downtown?", /Of Dubai Marina and Downtown Dubai/],
  ["What is my villa in Frond House worth?", /^Frond House 12 stands near AED[^\n]+ you paid\.$/],
  ["how much could I sell my flat for?", /Opera Court 2406 stands near AED/],
  ["How many properties do I have?", /Your \d properties/],
  ["Is my flat listed yet?", /^- DP-1001/],
  ["How much rent am I getting?", /is let until/],
  ["any news from Omar?", /Omar Rahimi in your messages/],
  ["what's on monday? | and tuesday", /In your calendar on 15 Dec 2026/],
  ["what's Opera Court worth", /^Opera Court 2406 stands near AED/],
  ["recent transactions in JVC", /sales registered/],
  ["What's the value of my portfolio?", /Your \d properties stand at AED/],
  ["List my villa for rent", /^Shall I tell the Desk “List my villa for rent”\?$/],
  ["I want to rent out my apartment", /^Shall I tell the Desk/],
  ["List my flat | for rent", /^Shall I tell the Desk “List my flat, for rent”\?$/],
  ["let my wife see the villa", /Which home do you mean/],
  ["take my flat off the market", /^Shall I tell the Desk/],
  ["withdraw my listing", /^Shall I tell the Desk/],
  ["Change the budget of my purchase mandate to 25 million", /^Shall I tell the Desk/],
  ["Open a purchase mandate | Change the budget of my purchase mandate to 25 million", /^(?!Shall I tell)/],
  ["Pause my disposal mandate", /^Shall I tell the Desk/],
  ["Show my disposal mandate", /To sell it has DP-/],
  ["Would you market our villa in Emirates Hills?", /^I have drafted the sale/],
  ["notify me of new listings in marina", /“Open a purchase mandate”/],
  ["sell or rent my apartment?", /^Shall I tell the Desk/],
  ["Tell Farah I want to sell my flat", /messages/],
  ["My broker put my 2-bed apartment on the market", /^Shall the House sell/],
  ["I want to speak to someone about buying a villa", /^Shall I tell the Desk/],
  ["What's on today?", /In your calendar on /],
  ["What's in my calendar this week?", /In your calendar/],
  ["Show my calendar for next week", /In your calendar/],
  ["change my password", /“Security & Active Devices”/],
  ["Reply to Omar", /You find Omar Rahimi in your messages/],
  ["Where is my lease?", /Your Vault holds “Tenancy contract/],
  ["upload a document", /Attach it here/],
  ["show my invoices", /holds nothing of that kind/],
  ["has my payment arrived", /deal room/],
  ["move my dentist to Monday", /delete it there and write it anew/],
  ["i want to talk to someone", /^Shall I tell the Desk/],
  ["do I have meetings for tomorrow?", /In your calendar on 10 Dec/],
  ["show contracts for Heron Tower", /Your Vault holds “Tenancy contract, Heron Tower 1204”/],
  ["I need to sign something", /documents wait for your signature/],
  ["Is there anything to sign?", /documents wait for your signature/],
  [
    "I want to sell my flat and buy a villa | the villa should be in Dubai Hills",
    /homes of ours in Dubai Hills Estate fit/,
  ],
  ["I'd like to invest | around 3 million", /^Several homes of ours fit/],
  ["what can I buy for 2 million?", /^Several homes of ours fit/],
  ["I have 2 million, what can I get?", /^Several homes of ours fit/],
  [
    "I want to sell my flat in JVC for 1m | what are your fees? | who will handle it? | thank you | how long does it take? | ok | do I need the deed? | make it 970k",
    /^What I could take from that stands in the mandate below now/,
  ],
  ["[po] I want to set up a company", /^Shall this be a project of the Private Office/],
  ["[po] I need a website | for my dental clinic", /“I need a website, for my dental clinic”/],
  ["[po] show my projects", /^CP-\d+/],
  ["[po] I need a website for my bakery | ok let's start", /^Thank you\..*confirm it\.$/s],
  ["[po] I need a website for my bakery | ok let's start | yes", /^Here is your blueprint/],
  [
    "[po] I need a website for my bakery | in June | It should also be in French | yes, and add a blog",
    /- It should also be in French\n- Blog\n/,
  ],
  ["[po] how much is a trade licence | ok let's start", /What have you in mind\?$/],
  ["Show me apartments in Dubai Marina | also in JVC", /homes of ours in Dubai Marina and Jumeirah Village Circle fit/],
])("%j is answered with %s", async (said, answer) => {
  // Only the words of the last reply are judged here. A card or a panel that comes with them goes
  // unchecked, so a row that should also open or draft something needs a partner in one of the
  // tables above.
  expect((await say(said)).says).toMatch(answer);
});
