/*
 * Exercises the Vault through its HTTP routes: uploads whole, in parts, as archives and as
 * folders, then search, previews, facts, visibility and picture sizes. Each test gets a newly
 * opened house and a token for `layla`, which the helpers use unless another is passed. The
 * helpers cover the usual round trip: `upload` files something, `content` reads its bytes back,
 * `found` searches for it. Most requests are injected into the app without a network; the test of
 * uploads in parts listens on a real port, because it has to break a connection.
 */
import { randomBytes } from "node:crypto";
import { request as send } from "node:http";
import { zipSync } from "fflate";
import { PDFDocument, StandardFonts } from "pdf-lib";
import sharp from "sharp";
import { afterEach, beforeEach, expect, test } from "vitest";
import { asList, asRecord, asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import { transcriptFormats } from "../conversations/transcriptFiles";
import { picturesOf } from "../homes/listings";
import { openTestHouse, type TestHouse } from "../testHouse";

const MIB = 1024 * 1024;

/**
 * Both are reassigned before each test. A default such as `token = layla` is evaluated at the
 * call, so helpers pick up the current token although they are defined before it exists.
 */
let house: TestHouse;
let layla: string;
beforeEach(async () => {
  house = await openTestHouse();
  layla = await house.signIn("ZQ-LAYLA-FAMILY");
});
afterEach(() => house.close());

async function sendForm(path: string, parts: [string, string | File][], token = layla) {
  const form = new FormData();
  for (const [name, value] of parts) form.append(name, value);
  // `Response` encodes the form and picks the boundary that separates its parts. Header and
  // payload must come from this same object, or the boundary in the header would not match the
  // body.
  const packed = new Response(form);
  const reply = await house.app.inject({
    method: "POST",
    url: `/api${path}`,
    headers: { authorization: `Bearer ${token}`, "content-type": packed.headers.get("content-type") ?? "" },
    payload: Buffer.from(await packed.arrayBuffer()),
  });
  return { status: reply.statusCode, body: asRecord(reply.json()) };
}

const upload = (file: File, more: [string, string][] = [], token = layla) =>
  sendForm("/workspace/upload-doc", [["file", file], ...more], token);

/**
 * Returns the raw payload, because decoding it as text would damage pictures and archives before
 * they are compared. `query` carries its own question mark, as in "?w=480".
 */
async function content(id: unknown, query = "", token = layla) {
  const headers = { authorization: `Bearer ${token}` };
  const reply = await house.app.inject({ url: `/api/documents/${id}/content${query}`, headers });
  return { status: reply.statusCode, mime: reply.headers["content-type"], bytes: reply.rawPayload };
}

/**
 * Keeps the order of the hits as the server sends it, so tests that compare whole lists also check
 * the sorting.
 */
const found = async (query: string, token = layla, field = "name") => {
  const reply = await house.app.inject({
    url: `/api/documents/search?q=${encodeURIComponent(query)}`,
    headers: { authorization: `Bearer ${token}` },
  });
  return asList(reply.json()).map((hit) => asRecord(hit)[field]);
};

/**
 * Builds a real PDF with drawn text, so that reading it needs text extraction. The wording is
 * chosen for the facts test: the community has another name there and the area is in square
 * metres.
 */
async function titleDeed(): Promise<File> {
  const pdf = await PDFDocument.create();
  const font = await pdf.embedFont(StandardFonts.Helvetica);
  const lines = ["TITLE DEED", "Certificate No: 14-2231/2024", "Community: Marsa Dubai", "Building Name: Heron Tower"];
  lines.push("Unit No: 1204", "Bedrooms: 2", "Area: 118.45 sqm", "Owner: Layla Haddad");
  const page = pdf.addPage();
  // The eight lines step down by 24 points, from y = 700 to y = 532, so each stays a separate line
  // on the page.
  for (const [row, line] of lines.entries()) page.drawText(line, { x: 60, y: 700 - row * 24, size: 12, font });
  return new File([new Uint8Array(await pdf.save())], "deed.pdf", { type: "application/pdf" });
}

test("a file of 20 MiB reads back byte for byte under its own name; a larger one is told to come in parts", async () => {
  const bytes = randomBytes(20 * MIB);
  // The name mixes an umlaut, quotes, a dash and Arabic, which must survive the form's headers
  // unchanged.
  const filed = await upload(new File([bytes], 'Grundriß "final" – مخطط.bin'));
  expect(filed.body).toMatchObject({
    ok: true,
    name: 'Grundriß "final" – مخطط.bin',
    size: bytes.length,
    visibility: "firm",
  });
  expect((await content(filed.body.id)).bytes.equals(bytes)).toBe(true);
  // One byte more than the 20 MiB accepted above, which pins the limit as inclusive.
  const larger = await upload(new File([bytes, "x"], "larger.bin"));
  expect(larger).toMatchObject({ status: 413, body: { detail: expect.stringContaining("larger than 20 MiB") } });
});

test("30 MiB arrive in parts, through a dropped connection and wrong offsets", async () => {
  const bytes = randomBytes(30 * MIB);
  const address = await house.app.listen({ port: 0, host: "127.0.0.1" });
  const init = { filename: "tour.mp4", size: bytes.length, content_type: "video/mp4" };
  const { upload_id, upload_url } = (await house.post("/workspace/upload-doc/init", init, layla)).body;
  const put = (range: string, part?: Buffer, token = layla) =>
    fetch(`${address}/api${upload_url}`, {
      method: "PUT",
      headers: { authorization: `Bearer ${token}`, "content-type": "video/mp4", "content-range": `bytes ${range}` },
      body: part && new Uint8Array(part),
    });
  // Status 308 means that more is expected, and the `range` header tells what is held. Its end is
  // inclusive: after 8 MiB it reads `bytes=0-8388607`.
  const state = (reply: Response) => [reply.status, reply.headers.get("range")];
  const complete = () => house.post("/workspace/upload-doc/complete", { upload_id }, layla);
  const total = bytes.length;

  // Nothing has arrived yet, so there is no range to report.
  expect(state(await put(`*/${total}`))).toEqual([308, null]);
  const first = bytes.subarray(0, 8 * MIB);
  expect(state(await put(`0-${8 * MIB - 1}/${total}`, first))).toEqual([308, `bytes=0-${8 * MIB - 1}`]);
  // The same part again, and one that leaves a gap.
  expect(state(await put(`0-${8 * MIB - 1}/${total}`, first))).toEqual([409, `bytes=0-${8 * MIB - 1}`]);
  // This part starts at 9 MiB while only 8 MiB are held. The refusal repeats the held range, which
  // tells the client where to go on.
  expect(state(await put(`${9 * MIB}-${10 * MIB - 1}/${total}`, bytes.subarray(0, MIB)))).toEqual([
    409,
    `bytes=0-${8 * MIB - 1}`,
  ]);
  // Another member's token gets 404, the same as an upload that does not exist.
  expect((await put(`*/${total}`, undefined, await house.signIn("ZQ-DANIEL-CREEK"))).status).toBe(404);
  // With 8 of 30 MiB held, completing is refused, and the upload can still be continued
  // afterwards.
  expect((await complete()).status).toBe(409);

  // The line drops after 5 MiB and a little of the next part.
  await new Promise<void>((resolve) => {
    // The header promises 8 MiB, but only 5 MiB and 999 bytes are written before the socket is
    // destroyed, so the server sees a body that breaks off.
    const headers = {
      authorization: `Bearer ${layla}`,
      "content-range": `bytes ${8 * MIB}-${16 * MIB - 1}/${total}`,
      "content-length": 8 * MIB,
    };
    const dropped = send(`${address}/api${upload_url}`, { method: "PUT", headers });
    // Without a listener, the error from the broken connection would be thrown and end the test.
    // Both events resolve the promise; the second one has no effect.
    dropped.on("error", () => resolve());
    dropped.write(bytes.subarray(8 * MIB, 13 * MIB + 999), () => setImmediate(() => dropped.destroy()));
    dropped.on("close", () => resolve());
  });
  // Holds the last answer of the poll, since the checks and the final part below need the number
  // itself.
  let held = 0;
  const holdsMore = async () => {
    // Takes N from `bytes=0-N` and adds one, which gives the count of bytes held and also the
    // offset where the next part starts.
    held = Number((await put(`*/${total}`)).headers.get("range")?.split("-")[1]) + 1;
    return held;
  };
  // The server may notice the break a little later than the client, so the test asks again until
  // more than the first 8 MiB are reported.
  await expect.poll(holdsMore).toBeGreaterThan(8 * MIB);
  // What survives of a broken part is a whole number of 256 KiB blocks, so the 999 stray bytes
  // must not be counted; 13 MiB is the most that can be held.
  expect(held % (256 * 1024)).toBe(0);
  expect(held).toBeLessThanOrEqual(13 * MIB);

  // Continues exactly at the reported offset. The last part may be larger than the earlier ones:
  // here it is at least 17 MiB.
  expect((await put(`${held}-${total - 1}/${total}`, bytes.subarray(held))).status).toBe(200);
  expect((await put(`*/${total}`)).status).toBe(200);
  const filed = (await complete()).body;
  expect(filed).toMatchObject({ name: "tour.mp4", size: total, mime: "video/mp4" });
  // Completing twice returns the same document, so a client that lost the first answer can repeat
  // the call without filing a copy.
  expect((await complete()).body.id).toBe(filed.id);
  expect((await content(filed.id)).bytes.equals(bytes)).toBe(true);
});

test("an archive is unpacked into a folder of its own, and what it leaves out is named", async () => {
  const deed = new Uint8Array(await (await titleDeed()).arrayBuffer());
  const plan = await sharp({ create: { width: 40, height: 30, channels: 3, background: "#c9a961" } })
    .png()
    .toBuffer();
  // Two files to keep, a program to refuse, and an entry of the kind that macOS adds. The last is
  // neither extracted nor reported as skipped, which is why the total below is 3 and not 4.
  const archive = zipSync({
    "Villa/deed.pdf": deed,
    "Villa/plans/ground.png": new Uint8Array(plan),
    "Villa/setup.exe": new Uint8Array(9),
    "__MACOSX/Villa/._deed.pdf": new Uint8Array(9),
  });
  const { body } = await sendForm("/workspace/upload-zip", [
    ["file", new File([new Uint8Array(archive)], "Villa.zip")],
  ]);
  expect(body).toMatchObject({ kind: "zip", zip_name: "Villa.zip", counts: { total: 3, extracted: 2, skipped: 1 } });
  const members = asList(body.members).map(asRecord);
  expect(members.map(({ path, status }) => [path, status])).toEqual([
    ["Villa/deed.pdf", "extracted"],
    ["Villa/plans/ground.png", "extracted"],
    ["Villa/setup.exe", "skipped"],
  ]);
  expect((await content(members[1]?.vault_id)).bytes.equals(plan)).toBe(true);
  // The building comes from the deed inside the archive. The deed names no price, so that is the
  // field reported as missing.
  expect(body.property_pack).toMatchObject({
    is_property_related: true,
    is_property_media: true,
    detected_facts: { building: "Heron Tower" },
    missing_required_fields: ["price"],
  });
  // Asks directly, as `found` cannot pass a folder. The empty query lists everything in it: the
  // archive itself is kept beside its files.
  const inFolder = await house.app.inject({
    url: `/api/documents/search?q=&folder_id=${body.folder_id}`,
    headers: { authorization: `Bearer ${layla}` },
  });
  expect(inFolder.json().map((hit: { name: string }) => hit.name)).toEqual(["Villa.zip", "ground.png", "deed.pdf"]);
  const broken = await sendForm("/workspace/upload-zip", [["file", new File(["PK nonsense"], "broken.zip")]]);
  expect(broken).toMatchObject({ status: 400, body: { detail: expect.stringContaining("could not be opened") } });
});

test.each([
  ["stored, with twelve bytes of the lock's own before them", 0, 4],
  ["compressed, with less in them than they had", 6, 400],
] as const)("an archive is refused where a lock has left its files %s", async (_, level, size) => {
  // The content is 16 bytes: twelve dots, standing for a lock's own bytes, and four real ones.
  // Level 0 stores them as they are, level 6 compresses them.
  const archive = Buffer.from(zipSync({ "code.txt": new TextEncoder().encode("............4711") }, { level }));
  // In a ZIP archive's central directory entry, the uncompressed size stands 24 bytes after the
  // signature. Overwriting it with 4 or 400 makes it disagree with the 16 bytes that really come
  // out, and only this disagreement gives the archive away.
  archive.writeUInt32LE(size, archive.indexOf("PK\x01\x02") + 24);
  const { status, body } = await sendForm("/workspace/upload-zip", [["file", new File([archive], "locked.zip")]]);
  expect([status, body.detail]).toEqual([400, expect.stringContaining("damaged or locked")]);
});

test("a file is found by its name in any script, however its capitals are typed", async () => {
  await upload(new File(["x"], "Übergabe Договор.txt"));
  // The last one as it is pasted from a Mac's folder.
  for (const query of ["Übergabe Договор", "übergabe", "ДОГОВОР", "Übergabe".normalize("NFD")]) {
    // The query is passed as the message, so a failure names the spelling that was not found.
    expect(await found(query), query).toEqual(["Übergabe Договор.txt"]);
  }
  // Names from a Mac were once filed as they came.
  const former = "Café.txt".normalize("NFD");
  // The name is stored decomposed and searched composed. It is returned exactly as it was filed,
  // so matching must not rewrite it.
  await upload(new File(["x"], former));
  expect(await found("café")).toEqual([former]);
});

test("names in an archive stay Arabic or French, whether it marks them or not, and those of a Mac are whole", async () => {
  const names = ["عقد.txt", "été.txt", "plan.txt", "résumé.txt".normalize("NFD")];
  const archive = Buffer.from(zipSync(Object.fromEntries(names.map((name) => [name, new Uint8Array([65])]))));
  const unmarked = Buffer.from(archive);
  // Clears the flags of every entry, among them the bit that marks a name as UTF-8. They stand 8
  // bytes into a central directory entry and 6 bytes into a local header, and both copies have to
  // change.
  for (const [sign, flags] of [
    ["PK\x01\x02", 8],
    ["PK\x03\x04", 6],
  ] as const) {
    for (let at = unmarked.indexOf(sign); at >= 0; at = unmarked.indexOf(sign, at + 4))
      unmarked.writeUInt16LE(0, at + flags);
  }
  for (const bytes of [archive, unmarked]) {
    const { body } = await sendForm("/workspace/upload-zip", [["file", new File([bytes], "names.zip")]]);
    // `normalize` composes letters and accents, so the decomposed "résumé.txt" is expected in its
    // composed form from both archives.
    expect(asList(body.members).map((member) => asRecord(member).name)).toEqual(names.map((name) => name.normalize()));
  }
});

test("a folder keeps its paths beside its files", async () => {
  // Each file is followed by its path, and the two lists pair up by order. Both files are called
  // "a.txt", so only the paths tell them apart; reading "two" from the second proves that the
  // pairing held.
  const { body } = await sendForm("/workspace/upload-folder", [
    ["files", new File(["one"], "a.txt")],
    ["paths", "Lease/2025/a.txt"],
    ["files", new File(["two"], "a.txt")],
    ["paths", "Lease/2026/a.txt"],
    ["folder_name", "Lease"],
  ]);
  expect(body).toMatchObject({ folder_name: "Lease", counts: { total: 2, extracted: 2, skipped: 0 } });
  const members = asList(body.members).map(asRecord);
  expect(members).toMatchObject([{ path: "Lease/2025/a.txt", status: "filed" }, { path: "Lease/2026/a.txt" }]);
  expect((await content(members[1]?.vault_id)).bytes.toString()).toBe("two");
  expect(body.property_pack).toBeUndefined();
});

test("facts are read from a deed, none from another paper, and a picture is a home's when its name says so", async () => {
  const factsOf = async ({ body }: { body: ReplyRecord }) =>
    (await house.get(`/documents/${body.id}/listing-facts?wait=8`, layla)).body;
  const deed = await upload(await titleDeed());
  expect(deed.body.excerpt).toContain("Heron Tower");
  // The deed's "Marsa Dubai" comes back as "Dubai Marina", and 118.45 sqm × 10.764 rounds to 1275
  // sq ft.
  expect(await factsOf(deed)).toMatchObject({
    is_property_related: true,
    detected_facts: {
      community: "Dubai Marina",
      building: "Heron Tower",
      unit_no: "1204",
      beds: 2,
      size_sqft: 1275,
      title_deed_ref: "14-2231/2024",
    },
  });
  // Neither name speaks of a home, and the "2" in the minutes must not be taken for a number of
  // bedrooms.
  for (const other of [
    new File(["not really"], "scan.jpg"),
    new File(["Minutes: we met, had 2 coffees."], "notes.txt"),
  ]) {
    expect(await factsOf(await upload(other))).toEqual({ is_property_related: false, detected_facts: {} });
  }
  // The bytes are the same text as in "scan.jpg" above, so the name alone makes the difference.
  const villa = await upload(new File(["not really"], "Villa terrace.jpg"));
  expect(await factsOf(villa)).toMatchObject({ is_property_related: true, detected_facts: {} });
});

test("generated text and pictures are saved where the member says, and found by their words", async () => {
  const targets = (await house.get("/workspace/save-targets", layla)).body;
  expect(targets).toMatchObject({ firm: { allow_private: true } });
  const folder = asRecord(asList(targets.folders)[2]).id;
  const save = (body: object) => house.post("/workspace/save", { title: "", source: {}, ...body }, layla);
  const page = { name: "Our talk", format: "html", content: "<h1>Lanterns</h1><p>by the sea &amp; sky</p>" };
  const saved = await save({ ...page, folder_id: folder, visibility: "private" });
  expect(saved.body).toMatchObject({ ok: true, name: "Our talk.html", folder_id: folder, visibility: "private" });
  // The words stand in another order than on the page, and the page writes the ampersand as an
  // entity, so the search must work on the readable text.
  expect(await found("sea & lanterns")).toEqual(["Our talk.html"]);
  const pixel = await sharp({ create: { width: 1, height: 1, channels: 3, background: "#000" } })
    .png()
    .toBuffer();
  const chart = await save({
    name: "Rents 10/2026",
    format: "png",
    content: `data:image/png;base64,${pixel.toString("base64")}`,
  });
  // The slash cannot stay in a file name and becomes a dash; the format supplies the extension.
  expect(chart.body.name).toBe("Rents 10-2026.png");
  expect((await content(chart.body.id)).bytes.equals(pixel)).toBe(true);
  // Each case spoils one field of a page that was saved above: an unknown folder, an unsupported
  // format, a blank name.
  for (const wrong of [
    { ...page, folder_id: "elsewhere" },
    { ...page, format: "exe" },
    { ...page, name: " " },
  ]) {
    expect((await save(wrong)).status).toBeGreaterThanOrEqual(400);
  }
});

test("files of one name are told apart by their folders, wherever the member chooses one", async () => {
  for (const folder_id of ["F-property", "F-contracts"]) {
    await upload(new File(["P 123"], "Passport.txt"), [["folder_id", folder_id]]);
  }
  // The hits share a name, so the folder in `category` is what tells them apart; the concierge's
  // context search shows it as `subtitle`.
  expect(await found("passport", layla, "category")).toEqual(["Contracts · TXT", "Property · TXT"]);
  const { items } = (await house.get("/workspace/context-search?kinds=vault&q=passport", layla)).body;
  expect(asList(items).map((each) => asRecord(each).subtitle)).toEqual(["Contracts", "Property"]);
});

test("a letter can be looked through by its paragraphs, what a browser shows itself has no such preview", async () => {
  // `write` returns a promise, which is awaited where the file is built below. The line break in
  // the message must yield two blocks, "Sea & sky" and "Today".
  const letter = transcriptFormats.docx.write({
    title: "Our talk",
    messages: [{ who: "Layla", text: "Sea & sky\nToday" }],
  });
  const preview = async (file: File) =>
    (await house.get(`/documents/${(await upload(file)).body.id}/preview`, layla)).body;
  const { kind, blocks } = await preview(new File([new Uint8Array(await letter)], "talk.docx"));
  expect(kind).toBe("doc");
  expect(asList(blocks).map((block) => asRecord(block).text)).toEqual(
    expect.arrayContaining(["Our talk", "Layla", "Sea & sky", "Today"]),
  );
  expect(await preview(new File(["text"], "note.txt"))).toEqual({ kind: "none" });
});

test("a document is seen by its member, or by the firm when they say so", async () => {
  const colleague = await house.signIn("ZQ-YUSUF-FAMILY");
  const stranger = await house.signIn("ZQ-DANIEL-CREEK");
  const mine = await upload(new File(["mine"], "mine.txt"), [["visibility", "private"]]);
  const ours = await upload(new File(["ours"], "ours.txt"));
  const read = async (id: unknown, token: string) => (await content(id, "", token)).status;
  // Within the firm, the private file is refused with 403 while the one filed without a visibility
  // can be read.
  expect([await read(mine.body.id, colleague), await read(ours.body.id, colleague)]).toEqual([403, 200]);
  // Outsiders get 403 for a document that exists and 404 for one that does not.
  expect([await read(ours.body.id, stranger), await read("none", stranger)]).toEqual([403, 404]);
  expect(await found("", colleague)).toContain("ours.txt");
  expect(await found("", colleague)).not.toContain("mine.txt");
  // Layla's other firm keeps nothing private.
  const coast = await house.signIn("ZQ-LAYLA-COAST");
  expect((await upload(new File(["x"], "x.txt"), [["visibility", "private"]], coast)).status).toBe(403);
});

test("pictures come in the size that is asked for, those of listings to every member", async () => {
  const widthOf = async (id: unknown, query: string, token = layla) =>
    (await sharp((await content(id, query, token)).bytes).metadata()).width;
  const photo = sharp({ create: { width: 2000, height: 1000, channels: 3, background: "#345" } });
  const filed = await upload(new File([new Uint8Array(await photo.jpeg().toBuffer())], "view.jpg"));
  // Without `w` the picture keeps its full width of 2000.
  expect([await widthOf(filed.body.id, "?w=480"), await widthOf(filed.body.id, "")]).toEqual([480, 2000]);
  const [drawn] = picturesOf(house.house.store, "ZQ-2104");
  const daniel = await house.signIn("ZQ-DANIEL-CREEK");
  // Daniel was refused a firm's document in the test above, yet a listing's pictures open for him,
  // in either width.
  expect([await widthOf(drawn, "?w=480", daniel), await widthOf(drawn, "?w=1600", daniel)]).toEqual([480, 1600]);
  const note = await upload(new File(["text"], "note.txt"));
  // A width means nothing for a text file, so it must come back unchanged instead of failing.
  expect((await content(note.body.id, "?w=480")).bytes.toString()).toBe("text");
  expect(asText((await content(note.body.id)).mime)).toContain("text/plain");
});
