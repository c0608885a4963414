/*
 * Checks that useEntry merges each change into the entry as it is by then, even one that arrives
 * after a wait.
 */
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { CheckField, TextField } from "./Field";
import { useEntry } from "./useEntry";

function Offer({ proof }: { proof: Promise<string> }) {
  const { entry, field, change } = useEntry({ deposit: "10", replaces: false, proof: "" });
  return (
    <>
      <TextField label="Deposit" {...field("deposit")} />
      <CheckField label="Replaces" {...field("replaces")} />
      <button type="button" onClick={() => void proof.then((id) => change({ proof: id }))}>
        Attach
      </button>
      <output>{JSON.stringify(entry)}</output>
    </>
  );
}

test("fields fill in their own member, and what comes later leaves them as they are by then", async () => {
  // The promise's executor runs at once and puts its resolver here, so the test decides when the
  // proof arrives.
  let file = (_: string) => {};
  const proof = new Promise<string>((resolve) => {
    file = resolve;
  });
  await render(<Offer proof={proof} />);
  await page.getByRole("button").click();
  await page.getByLabelText("Deposit").fill("25");
  await page.getByLabelText("Replaces").click();
  // The waiting change dates from when the deposit was "10" and nothing was ticked. Spreading that
  // old entry would undo both fields.
  file("doc-1");
  await expect.element(page.getByRole("status")).toHaveTextContent('{"deposit":"25","replaces":true,"proof":"doc-1"}');
});
