import { afterEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { refused, standInHouse } from "../../session/standInHouse";
import { resolveListingsBasePath, saveDossierField } from "./dossierRequests";
import { InlineEditableSpec } from "./InlineEditableSpec";
import { InlineEditableText } from "./InlineEditableText";

// Globals replaced in one test mustn't reach the next.
afterEach(() => vi.unstubAllGlobals());

/**
 * Exact, because a loose match would let "12" find any button whose name contains it.
 */
const button = (name: string) => page.getByRole("button", { name, exact: true });

// Numbers are saved as numbers and text is trimmed; an emptied number field saves null, not 0 or
// "".
test.each([
  ["number", " 3 ", 3],
  ["number", "", null],
  ["text", " Sea ", "Sea"],
] as const)("a %s field saves %j as %j", async (type, typed, value) => {
  const onSave = vi.fn();
  await render(<InlineEditableSpec label="Field" fieldKey="f" value={12} type={type} canEdit onSave={onSave} />);
  await button("12").click();
  const field = page.getByLabelText("Field");
  await expect.element(field).toHaveFocus();
  // A single Backspace clears "12", and typed text replaces it, so this also shows that the old
  // value is selected when the field opens.
  await userEvent.keyboard(typed ? typed : "{Backspace}");
  await userEvent.keyboard("{Enter}");
  await expect.element(page.getByText("SAVED")).toBeVisible();
  expect(onSave).toHaveBeenCalledExactlyOnceWith("f", value);
  // The value prop never changes here, so the button still reads 12 after saving.
  await expect.element(button("12")).toHaveFocus();
  await expect.element(button("✎ EDIT")).toBeVisible();
});

test("what is no number isn't sent, a refused save keeps the draft, and Escape gives it up", async () => {
  const onSave = vi.fn(async () => Promise.reject(new Error("Update failed (409)")));
  const formatter = (value: unknown) => `${value ?? "No"} beds`;
  await render(
    <InlineEditableSpec
      label="Beds"
      fieldKey="beds"
      value={null}
      type="number"
      formatter={formatter}
      canEdit
      onSave={onSave}
    />,
  );
  await button("No beds").click();
  // "1e" is an unfinished number, so the browser's number field has no valid value to give.
  await userEvent.keyboard("1e{Enter}");
  await expect.element(page.getByRole("alert")).toHaveTextContent("Invalid numeric value");
  expect(onSave).not.toHaveBeenCalled();
  // The draft is still "1e", so this key completes it to "1e1", which is why the field holds 10
  // below.
  await userEvent.keyboard("1{Enter}");
  await expect.element(page.getByRole("alert")).toHaveTextContent("Update failed (409)");
  await expect.element(page.getByLabelText("Beds")).toHaveValue(10);
  await userEvent.keyboard("{Escape}");
  await expect.element(button("No beds")).toHaveFocus();
});

test("a list is saved line by line without the empty ones, and who may not change it only reads", async () => {
  const onSave = vi.fn();
  const list = { label: "Highlights", fieldKey: "h", value: ["Sea", "Beach"], isList: true };
  const view = await render(<InlineEditableText {...list} canEdit onSave={onSave} />);
  await button("✎ EDIT").click();
  // Covers padding around a line, an empty line and one of spaces alone.
  await page.getByLabelText("Highlights").fill(" Sea view \n\n  \nPool");
  await button("SAVE").click();
  await vi.waitFor(() => expect(onSave).toHaveBeenCalledWith("h", ["Sea view", "Pool"]));
  // Without canEdit the same list must show no button at all.
  await view.rerender(<InlineEditableText {...list} />);
  await expect.element(page.getByText("Beach")).toBeVisible();
  expect(page.getByRole("button").elements()).toEqual([]);
});

test("a choice is saved as its text", async () => {
  const onSave = vi.fn();
  // Options may be plain strings or pairs of value and label. Choosing "Two" saves the string "2",
  // though the option holds the number 2.
  const options = ["Ready", { value: 2, label: "Two" }];
  await render(
    <InlineEditableSpec
      label="Stage"
      fieldKey="s"
      value="Ready"
      type="select"
      options={options}
      canEdit
      onSave={onSave}
    />,
  );
  await button("Ready").click();
  await page.getByLabelText("Stage").selectOptions("Two");
  await button("SAVE").click();
  await vi.waitFor(() => expect(onSave).toHaveBeenCalledWith("s", "2"));
});

test("every audience has its listings", () => {
  const names = [" MLRO ", "Desk", "agent", "client", "capital", "investor", "partner", ""];
  // The path starts with a slash, so the part after the first split is the seat. Case and padding
  // don't matter, and a name that isn't listed, or an empty one, ends at "partner".
  expect(names.map((name) => resolveListingsBasePath(name).split("/")[1])).toEqual([
    ...["book", "book", "agent", "client", "capital", "capital", "partner", "partner"],
  ]);
});

const PARTNER = "PATCH /partner/zorv-listings/II-1";
const no = (status: number) => refused(status, "no");

// Each row gives audience, reference, the House's answers and the expected error, "" for success.
// When both tries are refused, inventory reports the second status (422 after 404), while an
// agent's listing reports the first (404, not the later 500). The slash in "A/1" must be encoded,
// or it would split the path.
test.each([
  ["a refused one", "broker", "ZQ-1", { "PATCH /partner/zorv-listings/ZQ-1": no(409) }, "Update failed (409)"],
  ["inventory", "broker", "II-1", { [PARTNER]: no(404) }, ""],
  [
    "refused inventory",
    "broker",
    "II-1",
    { [PARTNER]: no(404), "PATCH /partner/inventory/II-1": no(422) },
    "Update failed (422)",
  ],
  ["an agent's own", "agent", "A/1", { "PATCH /agent/zorv-listings/A%2F1": no(404) }, ""],
  [
    "an agent's refused one",
    "agent",
    "A1",
    { "PATCH /agent/zorv-listings/A1": no(404), "PATCH /agent/listings/A1": no(500) },
    "Update failed (404)",
  ],
])("saving %s", async (_case, audience, ref, answers, failure) => {
  const sent = standInHouse(answers);
  const change = vi.fn();
  const saved = saveDossierField({ record: { ref }, audience, change }, "beds", 3);
  // Success becomes "" and failure its error text, so one comparison serves both outcomes.
  expect(await saved.then(() => "", String)).toBe(failure && `Error: ${failure}`);
  // A failed save must leave the open record alone.
  expect(change).toHaveBeenCalledTimes(failure ? 0 : 1);
  expect(sent.at(-1)?.body).toEqual({ beds: 3 });
});

test("two fields saved at once both land, and the evidence stays", async () => {
  standInHouse({ "PATCH /book/zorv-listings/R1": ({ beds }) => ({ listing: { price: 9 }, by: beds ? "a" : "b" }) });
  let open: Record<string, unknown> = { ref: "R1", price: 8, institutional_intel: { status: "x" } };
  const save = saveDossierField.bind(null, {
    record: open,
    audience: "mlro",
    // Both saves start from the same record, so each must be applied to the record as it is by
    // then. Had they spread the one they started with, the later would drop the earlier's field.
    change: (next) => {
      open = next(open);
    },
  });
  await Promise.all([save("beds", 2), save("baths", 3)]);
  // The price comes from the reply's listing, while the evidence survives because the reply brings
  // none.
  expect(open).toMatchObject({ beds: 2, baths: 3, price: 9, institutional_intel: { status: "x" } });
});
