import { afterEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { heldAnswer, refused, standInHouse } from "../../session/standInHouse";
import { SignatureRequestView } from "./SignatureRequestView";

const button = (name: string) => page.getByRole("button", { name, exact: true });
const name = page.getByLabelText("Full legal name");
const request = (id: string, status = "pending") => ({ id, status, title: `Contract ${id}`, mlro_cleared: true });
/** A reply whose own status isn't that of the request. */
const reply = (record: object) => () => Response.json(record);
const view = (id: string) => <SignatureRequestView id={id} client={{ id: "C" }} onClose={() => {}} />;

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test("another document begins without a name and without consent", async () => {
  standInHouse({ "GET /esign/requests/1": reply(request("1")), "GET /esign/requests/2": reply(request("2")) });
  const { rerender } = await render(view("1"));
  await name.fill("Layla Haddad");
  await page.getByRole("checkbox").click();
  await expect.element(button("Sign the document")).toBeEnabled();
  await rerender(view("2"));
  await expect.element(page.getByRole("heading", { name: "Contract 2" })).toBeVisible();
  await expect.element(name).toHaveValue("");
  await expect.element(page.getByRole("checkbox")).not.toBeChecked();
});

test("a confirmed signature stands though the record can't be read again; nobody declines meanwhile", async () => {
  const { answer, give } = heldAnswer();
  let isSigned = false;
  const sent = standInHouse({
    "GET /esign/requests/1": () => (isSigned ? refused(503, "") : Response.json(request("1"))),
    "POST /esign/requests/1/sign": answer,
  });
  await render(view("1"));
  await button("DECLINE").click();
  await name.fill(" Layla Haddad ");
  await page.getByRole("checkbox").click();
  await button("Sign the document").click();
  await expect.element(button("Confirm decline")).toBeDisabled();
  isSigned = true;
  give(Response.json({ id: "1", status: "signed" }));
  await expect.element(page.getByText("Document signed successfully.")).toBeVisible();
  await expect.element(page.getByRole("heading", { name: "Contract 1" })).toBeVisible();
  expect(sent.find(({ route }) => route.endsWith("/sign"))?.body).toEqual({
    signer_name: "Layla Haddad",
    signature_kind: "typed",
    signature_data: "Layla Haddad",
    consent: true,
  });
});

test("papers that are known by numbers can be read", async () => {
  const signed = { ...request("1", "signed"), node_id: 7, executed_node_id: 8, sealed_node_id: 9 };
  standInHouse({ "GET /esign/requests/1": reply(signed) });
  await render(view("1"));
  for (const paper of ["View document", "View executed document", "View signing certificate"]) {
    await expect.element(button(paper)).toBeEnabled();
  }
});

test("where a canvas doesn't give what it shows, a signature can only be typed", async () => {
  standInHouse({ "GET /esign/requests/1": reply(request("1")) });
  vi.spyOn(CanvasRenderingContext2D.prototype, "getImageData").mockReturnValue(new ImageData(8, 8));
  await render(view("1"));
  await expect.element(page.getByText("Your signature")).toBeVisible();
  await expect.element(button("Drawn")).not.toBeInTheDocument();
});

test.each([
  ["another document's", { id: "2", status: "signed" }],
  ["an unfinished one", { id: "1", status: "pending" }],
])("%s confirmation signs nothing, and what was typed stays", async (_what, answer) => {
  standInHouse({ "GET /esign/requests/1": reply(request("1")), "POST /esign/requests/1/sign": reply(answer) });
  await render(view("1"));
  await name.fill("Layla Haddad");
  await page.getByRole("checkbox").click();
  await button("Sign the document").click();
  await expect.element(page.getByText(/^The signature was not confirmed\./)).toBeVisible();
  await expect.element(name).toHaveValue("Layla Haddad");
});
