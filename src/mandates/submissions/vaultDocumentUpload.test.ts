import { afterEach, expect, test, vi } from "vitest";
import { refused, standInHouse } from "../../session/standInHouse";
import { uploadVaultDocument } from "./vaultDocumentUpload";

afterEach(() => void vi.unstubAllGlobals());

const UPLOAD = "POST /workspace/upload-doc";
const deed = () => new File(["deed"], "deed.pdf", { type: "application/pdf" });

test("a filed document has the Vault's own title and type, else the file's", async () => {
  // The first reply has only a numeric id, so the id becomes "7" while title and type come from
  // the file. In the second, title wins over name, and image/png over the file's own type.
  const answers = [{ id: 7 }, { id: "D-2", title: "Title deed", name: "deed.pdf", mime: "image/png" }];
  const sent = standInHouse({ [UPLOAD]: () => answers.shift() ?? {} });
  expect(await uploadVaultDocument(deed())).toEqual({ id: "7", title: "deed.pdf", mime: "application/pdf" });
  expect(await uploadVaultDocument(deed())).toEqual({ id: "D-2", title: "Title deed", mime: "image/png" });
  const uploads = sent.filter(({ route }) => route === UPLOAD);
  expect(uploads.map(({ body }) => Object.keys(body))).toEqual([["file"], ["file"]]);
});

// The House's own words win, even in a reply of status 200; where it gives none, the fixed
// sentence is expected.
test.for<[object, string]>([
  [refused(415, "The Vault takes no programs."), "The Vault takes no programs."],
  [{ status: 200, message: "The Vault is full." }, "The Vault is full."],
  [{ status: 500 }, "Document could not be uploaded to your Vault."],
  [{}, "Document could not be uploaded to your Vault."],
])("without an id nothing is filed: %o", async ([reply, words]) => {
  standInHouse({ [UPLOAD]: reply });
  await expect(uploadVaultDocument(deed())).rejects.toThrow(words);
});
