/*
 * Tries the fields of a mandate's form in a browser: which values they pass on for what is typed
 * or chosen, and how the chip list treats repeated text, focus and text not yet added. The fields
 * are controlled, so `Form` and `Places` hold their values and hand each change back to them, as a
 * real form would.
 */
import { useState } from "react";
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { whenReadable } from "../../ui/fields/isReadable";
import { AedField, ChipListInput, IntegerField, SelectField } from "./mandateFields";

const fundings = ["", "cash"].map((value) => ({ value, label: value || "Any" }));

function Form({ onPass }: { onPass: (value: unknown) => void }) {
  const [beds, setBeds] = useState<number | null>(null);
  const [price, setPrice] = useState<number | null>(900_000);
  const [funding, setFunding] = useState<string | null>("cash");
  // Notes a value before it is stored. The three fields share one `onPass`, so the test sees their
  // values in the order of its steps.
  const passing =
    <Value,>(change: (value: Value) => void) =>
    (value: Value) => {
      onPass(value);
      change(value);
    };
  return (
    <>
      <IntegerField label="Bedrooms" value={beds} onChange={passing(setBeds)} />
      <AedField label="Price" value={price} onChange={passing(setPrice)} />
      <SelectField label="Funding" value={funding} options={fundings} onChange={passing(setFunding)} />
    </>
  );
}

function Places() {
  const [places, setPlaces] = useState(["Marina"]);
  return <ChipListInput label="Places" values={places} onChange={setPlaces} />;
}

test("figures and choices are passed as a mandate keeps them", async () => {
  const passed: unknown[] = [];
  const screen = await render(<Form onPass={(value) => passed.push(value)} />);
  await screen.getByLabelText("Bedrooms").fill("4 beds");
  // An emptied field has to pass null, for 0 is a count of its own.
  await screen.getByLabelText("Bedrooms").fill("");
  await expect.element(screen.getByLabelText("Price")).toHaveValue("900,000");
  await screen.getByLabelText("Price").fill("1,250,000 AED");
  await expect.element(screen.getByLabelText("Price")).toHaveAccessibleDescription("AED 1,250,000");
  // `Number` would make Infinity of 400 nines; null is expected in its place.
  await screen.getByLabelText("Price").fill("9".repeat(400));
  await screen.getByLabelText("Funding").selectOptions("Any");
  // In order: "4 beds", the emptied field, the price without its comma and currency, the 400
  // nines, and "Any", whose empty value becomes null.
  expect(passed).toEqual([4, null, 1_250_000, null, null]);
});

test("a list takes each text once, and leaves the keyboard in place", async () => {
  const screen = await render(<Places />);
  const input = screen.getByRole("textbox", { name: "Places" });
  const list = screen.getByRole("list");
  await expect.element(screen.getByRole("button", { name: "Add" })).toBeDisabled();
  // Trimmed, this is the "Marina" already listed: `add` leaves the list alone but still empties
  // the field.
  await input.fill("  Marina ");
  await userEvent.keyboard("{Enter}");
  await expect.element(input).toHaveValue("");
  await expect.element(list).toHaveTextContent(/^Marina$/);
  await input.fill("Deira");
  await screen.getByRole("button", { name: "Add" }).click();
  await screen.getByRole("button", { name: "Remove Marina" }).click();
  await expect.element(list).toHaveTextContent(/^Deira$/);
  // The button just clicked went away with its chip, so the focus has to be moved to the field or
  // it would be lost.
  await expect.element(input).toHaveFocus();
});

test("a text that was left beside its list is told before the form goes without it", async () => {
  const onSend = vi.fn();
  // Without `noValidate` the browser itself would hold back the submission of an invalid form, and
  // `whenReadable` would never be called.
  const screen = await render(
    <form noValidate onSubmit={whenReadable(onSend)}>
      <Places />
      <button type="submit">Send</button>
    </form>,
  );
  await screen.getByRole("textbox", { name: "Places" }).fill("Deira");
  await screen.getByRole("button", { name: "Send" }).click();
  await expect.element(screen.getByRole("alert")).toHaveTextContent("Add “Deira” to the list, or empty the field.");
  expect(onSend).not.toHaveBeenCalled();
});
