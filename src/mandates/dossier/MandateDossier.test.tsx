import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { standInHouse } from "../../session/standInHouse";
import { MandateDossier } from "./MandateDossier";

const DETAIL = "GET /client/requirements/CM-1/detail";
const button = (name: string) => page.getByRole("button", { name, exact: true });
const conditions = () => page.getByLabelText("Sourcing Conditions & Instructions");

const noAnswer = () => {
  throw new TypeError("Failed to fetch");
};

/** A mandate whose conditions are being changed; `at` answers in place of the House's usual ones, each once. */
async function beginEdit(at: Record<string, () => void | Promise<void>> = {}) {
  let mandate: object = { id: "CM-1", lifecycle_state: "active", sourcing_conditions: "A garden." };
  // The answer is removed before it runs, so even one that throws is used up and the next request
  // is met as usual.
  const meet = (route: string) => {
    const answer = at[route];
    delete at[route];
    return answer?.();
  };
  standInHouse({
    [DETAIL]: () => {
      meet(DETAIL);
      return mandate;
    },
    "PATCH /client/requirements/CM-1": async (sent) => {
      // A throw here leaves the mandate as it was. A throw at "taken" comes after the write, so
      // only the answer is lost.
      meet("not taken");
      mandate = { ...mandate, ...sent };
      await meet("taken");
      return {};
    },
  });
  await render(<MandateDossier mandateId="CM-1" mandateType="purchase" onBack={() => {}} onUpdated={async () => {}} />);
  await button("Edit Criteria & Terms").click();
  await conditions().fill("A garden. Room for a piano.");
  return {
    at,
    writeElsewhere: (sourcing_conditions: string) => {
      mandate = { ...mandate, sourcing_conditions };
    },
    save: () => button("Save Mandate Updates").click(),
    written: () => (mandate as { sourcing_conditions: string }).sourcing_conditions,
  };
}

test.each([DETAIL, "not taken"])(
  "what another device has written isn't written over unseen after a save without an answer: %s",
  async (route) => {
    const { at, writeElsewhere, save, written } = await beginEdit();
    // Set after beginEdit, because the first load reads the same route and would use it up.
    at[route] = () => {
      writeElsewhere("A garden. A study for two.");
      noAnswer();
    };
    await save();
    await expect.element(page.getByText(/^The House did not answer/)).toBeVisible();
    await save();
    await expect.element(page.getByText(/^This was changed elsewhere since you began/)).toBeVisible();
    expect(written()).toBe("A garden. A study for two.");
    // The refusal let the client see the other text, so this third save may write over it.
    await save();
    await expect.element(conditions()).not.toBeInTheDocument();
    expect(written()).toBe("A garden. Room for a piano.");
  },
);

test("a save whose answer alone was lost is told as one", async () => {
  const { save, written } = await beginEdit({ taken: noAnswer });
  await save();
  await expect.element(conditions()).not.toBeInTheDocument();
  expect(written()).toBe("A garden. Room for a piano.");
});

test("what is typed while a save is on its way stays, and is saved next", async () => {
  // The field changes while the PATCH is still waiting, so the words sent and the words on screen
  // differ when the save returns.
  const { save, written } = await beginEdit({ taken: () => conditions().fill("A garden. Two pianos.") });
  await save();
  await expect.element(button("Save Mandate Updates")).toBeEnabled();
  await expect.element(conditions()).toHaveValue("A garden. Two pianos.");
  expect(written()).toBe("A garden. Room for a piano.");
  await save();
  await expect.element(conditions()).not.toBeInTheDocument();
  expect(written()).toBe("A garden. Two pianos.");
});
