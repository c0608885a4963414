/*
 * Renders the link import card in a browser and checks what a person would see and what its
 * callbacks receive. Cards are raw objects passed through readImportCard, so each test starts from
 * the same normalised shape that the component expects. A table covers the states that need one
 * render, and two longer tests follow typing, clicking and a change of page, where some state must
 * go and some must stay.
 */
import { expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import "../../ui/styles/look.css";
import { ImportCard } from "./ImportCard";
import { IMPORT_TERMS_COPY, readImportCard } from "./importConsole";

/**
 * Taken from the component itself, as its props interface isn't exported.
 */
type Inputs = Parameters<typeof ImportCard>[0];

/**
 * A partner's inventory card with this question starts out answered "yes", because the default
 * looks for this id and for "yes" among the choices.
 */
const own = { id: "own_listings", prompt: "May you list it?", answer_kind: "choice", choices: ["yes", "no"] };
/**
 * Whatever is passed in more replaces the field of the same name, since it is spread last. With 4
 * images the card offers no photo picker unless a case sets images to 0.
 */
const page = (more: object = {}) =>
  readImportCard({
    url: "https://homes.example/villa-7",
    lane: "partner",
    offer: "inventory",
    offer_why: "A villa for sale.",
    found: [{ field: "_price", value: 5_000_000, uncertain: true, rung: "schema", pointer: "offers.price" }],
    images: 4,
    ...more,
  });

// Each row holds a name, the props, a pattern that the text must match and, if given, one that it
// must not match. A ".*" between two phrases also fixes their order on the card.
test.each<[string, Inputs, RegExp, RegExp?]>([
  [
    "a seat that may not import can still file the link",
    {
      capability: { enabled: false, state: "not_permitted", message: "Not from here.", lane: null },
      onFileToVault: vi.fn(),
    },
    /NOT PERMITTED FROM THIS SEAT.*SAVE LINK TO VAULT/s,
  ],
  ["the page is being read", { busy: true }, /READING THE PAGE.*NOTHING HAS BEEN WRITTEN/s],
  [
    "terms stand in the way",
    { error: IMPORT_TERMS_COPY, onRetryRead: vi.fn() },
    /NETWORK TERMS NOT YET ACCEPTED.*TRY AGAIN/s,
  ],
  ["an import goes on", { progress: { id: "U-1", message: "Half of it is here." } }, /Half of it is here\.U-1/],
  [
    "an import of one upload has its receipt",
    { progress: { id: "U-1", stage: "processing", files: [{ name: "plan.pdf", node_id: "n" }] } },
    /Files: 1 stored\.U-1plan\.pdf · stored/,
  ],
  [
    "the page didn't answer",
    { card: page({ offer: "unreadable", offer_why: "It answered 404." }), onSelectManualPhotos: vi.fn() },
    /DID NOT ANSWER/,
    /UPLOAD PROPERTY PHOTOGRAPHS/,
  ],
  [
    "a page kept its photographs",
    { card: page({ images: 0, walled: "sign-in wall" }), onSelectManualPhotos: vi.fn() },
    /PRICE.*UNCERTAIN.*\(sign-in wall\) — extracted.*UPLOAD PROPERTY PHOTOGRAPHS/s,
  ],
  ["the House proposes", { card: page({ lane: "house", questions: [own] }) }, /PROPOSE THIS IMPORT/, /By confirming/],
])("%s", async (_name, inputs, shows, lacks) => {
  const { container } = await render(<ImportCard {...inputs} />);
  // textContent joins neighbouring elements without a space, which is why a row expects "Half of
  // it is here.U-1".
  expect(container.textContent).toMatch(shows);
  if (lacks) expect(container.textContent).not.toMatch(lacks);
});

test("a partner vouches for what they import, answers what is required, and begins anew with another page", async () => {
  const onCommit = vi.fn();
  const questions = [own, { id: "jurisdiction", prompt: "Where is it?", blocking: true }];
  const screen = await render(<ImportCard card={page({ questions })} onCommit={onCommit} />);
  const commit = screen.getByRole("button", { name: "CONFIRM AND IMPORT INTO OUR INVENTORY" });
  // Only the jurisdiction is lacking here: own_listings already stands at "yes", which also gives
  // the button its CONFIRM label.
  await expect.element(commit).toBeDisabled();
  await screen.getByLabelText("Where is it?").fill("Dubai");
  await commit.click();
  expect(onCommit).toHaveBeenCalledWith({ own_listings: "yes", jurisdiction: "Dubai" });
  await screen.getByRole("button", { name: "NO", exact: true }).click();
  await expect.element(screen.getByText(/Source media will be excluded/)).toBeVisible();
  // A new url changes the key of the inner card, so it mounts afresh and "Dubai" is gone.
  await screen.rerender(<ImportCard card={page({ questions, url: "https://homes.example/8" })} />);
  await expect.element(screen.getByLabelText("Where is it?")).toHaveValue("");
});

test("a page that is no home goes to the Vault under a name and a purpose", async () => {
  const onFileToVault = vi.fn();
  const questions = [{ id: "vault_purpose", prompt: "What for?" }];
  const screen = await render(<ImportCard card={page({ offer: "other", questions })} onFileToVault={onFileToVault} />);
  const file = screen.getByRole("button", { name: "FILE TO THE VAULT" });
  await screen.getByLabelText("FILE NAME").fill("Brochure");
  // A name without a purpose isn't enough to file.
  await expect.element(file).toBeDisabled();
  // Another page leaves what was typed.
  const other = page({ offer: "other", questions, url: "https://homes.example/about" });
  await screen.rerender(<ImportCard card={other} onFileToVault={onFileToVault} />);
  await screen.getByLabelText(/WHAT IT IS FOR/).fill("Market study");
  await file.click();
  // The answers are empty because the "yes" default is given to inventory offers only.
  expect(onFileToVault).toHaveBeenCalledWith({ fileName: "Brochure", purpose: "Market study", answers: {} });
  // The form has its own field for the purpose, so the vault_purpose question is left out.
  expect(screen.container.textContent).not.toContain("What for?");
});
