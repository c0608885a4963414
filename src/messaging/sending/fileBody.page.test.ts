/*
 * Checks that a JSON body assembled from pieces parses to the same fields and the same data URL as
 * a file read in one go, for an empty, a tiny and a large file.
 */
import { expect, test } from "vitest";
import { readAsDataUrl } from "../../vault/filing/pickedFiles";
import { jsonWithFile } from "./fileBody";

const readAtOnce = (file: File) =>
  new Promise((resolve) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result);
    reader.readAsDataURL(file);
  });

test("a file in pieces reads as the same file in one", async () => {
  // Two million bytes leave a remainder of 2 when divided by 3, so the base64 text must end in
  // padding and nowhere else.
  const bytes = Uint8Array.from({ length: 2_000_000 }, (_, at) => (at * at) >> 7);
  const fields = { name: 'The "plan", \\ again', mime: "video/mp4" };
  for (const content of ["", "tour", bytes]) {
    // The quotes in the type land at the head of the data URL, where they break the JSON unless
    // they are escaped.
    const file = new File([content], "tour", { type: 'video/mp4;codecs="avc1,mp4a"' });
    // An undefined field has to vanish from the body, as JSON.stringify leaves it out.
    const body = await jsonWithFile({ ...fields, duration: undefined }, file);
    expect(body.type).toBe("application/json");
    const { data, ...rest } = JSON.parse(await body.text());
    expect(rest).toEqual(fields);
    // A difference of so many letters would take minutes to print.
    const whole = await readAtOnce(file);
    expect(data === whole).toBe(true);
    expect((await readAsDataUrl(file)) === whole).toBe(true);
  }
});
