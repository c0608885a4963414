import italic from "@fontsource/tinos/files/tinos-latin-400-italic.woff2?url";
import regular from "@fontsource/tinos/files/tinos-latin-400-normal.woff2?url";
import boldItalic from "@fontsource/tinos/files/tinos-latin-700-italic.woff2?url";
import bold from "@fontsource/tinos/files/tinos-latin-700-normal.woff2?url";

const FACES = [
  [regular, {}],
  [italic, { style: "italic" }],
  [bold, { weight: "700" }],
  [boldItalic, { style: "italic", weight: "700" }],
] as const;

let loading: Promise<unknown> | undefined;

/**
 * Many contracts are set in Times and bring no letters, for every reader once had them. Phones don't, and would squeeze
 * wider ones into their place.
 */
export function loadTimesLetters(): Promise<unknown> {
  loading ??= new FontFace("Times", 'local("Times New Roman")').load().catch(() => {
    const faces = FACES.map(([file, kind]) => new FontFace("Times", `url("${file}")`, kind));
    for (const face of faces) document.fonts.add(face);
    // Without them the contract can still be read.
    return Promise.allSettled(faces.map((face) => face.load()));
  });
  return loading;
}
