/*
 * Runs two intake notices in a browser: the banner of a listing short of photographs, and a
 * receipt whose state can't be told. Both have to explain themselves and pass a retry on to the
 * host.
 */
import { expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import "../../ui/styles/look.css";
import { ImportReceipt } from "../receipts/ImportReceipt";
import { IntakeStatusBanner } from "./IntakeStatusBanner";

test("a listing without its photographs asks for them once, and says why", async () => {
  // Becomes the promise's own reject once onRetryMedia is called, so the test can look at the
  // disabled button before it lets the work fail.
  let fail = (_reason: Error) => {};
  const onRetryMedia = vi.fn(() => new Promise((_done, refuse) => (fail = refuse)));
  // The photo count of 0 added below makes it partially imported, and source_url is needed for the
  // retry button to appear.
  const listing = { id: "LI-7", source_url: "https://homes.example/7", warnings: ["The site asks for a sign-in."] };
  const screen = await render(
    <IntakeStatusBanner listing={{ ...listing, photo_count: 0 }} onRetryMedia={onRetryMedia} onUploadFiles={vi.fn()} />,
  );
  await expect.element(screen.getByText("The site asks for a sign-in.")).toBeVisible();
  const retry = screen.getByRole("button", { name: "Retry Media Import" });
  await retry.click();
  await expect.element(screen.getByRole("button", { name: "RETRYING MEDIA…" })).toBeDisabled();
  expect(onRetryMedia).toHaveBeenCalledOnce();
  fail(new Error("No"));
  await expect.element(retry).toBeEnabled();
  // A given status wins over the listing's fields, and ready_for_review has no banner.
  await screen.rerender(<IntakeStatusBanner listing={listing} status="ready_for_review" />);
  expect(screen.container.textContent).toBe("");
});

test("a receipt that can't be trusted says so, and can be asked for again", async () => {
  const onRetry = vi.fn();
  const screen = await render(<ImportReceipt receipt={{ id: "U-1", stage: "done", files: [] }} onRetry={onRetry} />);
  await expect.element(screen.getByRole("alert")).toHaveTextContent("unknown state");
  await screen.getByRole("button", { name: "Retry status" }).click();
  expect(onRetry).toHaveBeenCalledOnce();
});
