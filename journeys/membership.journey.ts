/*
 * Walks a browser through the ways into the House: an application that the desk approves, an
 * invitation, and the recovery of a lost access code. The page shows one side of each journey;
 * newestMail brings the link that carries it on, and desk acts behind the page, approving a
 * request or breaking off an answer. Order matters, because an address can get several mails in
 * one test: a link has to be fetched after the step that sends it and before the next mail
 * replaces it as the newest.
 */
import { acceptTerms, desk, expect, expectTerminal, GATE, newestMail, test } from "./house";

test("a stranger applies, confirms, is approved, claims a code and enters", async ({ page }) => {
  await page.goto(GATE);
  await page.getByRole("button", { name: "Request Access" }).click();
  await page.getByLabel("Full Name").fill("Ravi Menon");
  await page.getByLabel("Business Email").fill("ravi@menon.example");
  await page.getByLabel("Nature of Business").selectOption("corporate_client");
  // The first try lacks the company name, which this nature of business demands. The form keeps
  // what was filled in, so the steps below add what is missing and press the same button again.
  await page.getByRole("button", { name: "Submit Application" }).click();
  await expect(page.getByRole("alert")).toHaveText("Company name is required for your nature of business.");
  await page.getByLabel("Company Legal Name").fill("Menon Logistics");
  await page.getByRole("button", { name: "Corporate Services" }).click();
  await page.getByRole("button", { name: "Submit Application" }).click();
  await expect(page.getByText("Request Received")).toBeVisible();

  await page.goto((await newestMail("ravi@menon.example")).link);
  await expect(page.getByText("Menon Logistics")).toBeVisible();
  await page.getByRole("button", { name: "Confirm My Request" }).click();
  await expect(page.getByText(/Thank you\. If this request can be taken forward/)).toBeVisible();

  // The approval needs the request's id, which no step so far has yielded, so it is looked up by
  // the applicant's address.
  const { requests } = await desk<{ requests: { id: string; email: string }[] }>("/requests");
  const request = requests.find(({ email }) => email === "ravi@menon.example");
  await desk(`/requests/${request?.id}/approve`, {});

  // The approval has sent a second mail to this address, so the newest link is now the one for
  // claiming. It is kept because the last step opens it again, to show that it works once.
  const { link } = await newestMail("ravi@menon.example");
  await page.goto(link);
  await page.getByRole("button", { name: "Reveal My Access Code" }).click();
  await page.getByRole("button", { name: "Enter the House" }).click();
  // Without exact, the name would also match "Enter the House", since names are compared by
  // substring. No code is typed here: the sign-in field already holds the revealed one.
  await page.getByRole("button", { name: "Enter", exact: true }).click();
  await acceptTerms(page, "Ravi Menon");
  await expectTerminal(page, "Ravi Menon");

  await page.goto(link);
  await expect(page.getByText(/This link has already been claimed/)).toBeVisible();
});

test("an invited person takes their seat", async ({ page }) => {
  await page.goto((await newestMail("tomas@rivera.example")).link);
  await page.getByRole("button", { name: "Accept the Invitation" }).click();
  await page.getByRole("button", { name: "Enter the House" }).click();
  await page.keyboard.press("Enter");
  await acceptTerms(page, "Tomás Rivera");
  await expectTerminal(page, "Tomás Rivera");
});

test("who accepts an invitation and loses the answer gets their access code all the same", async ({ page }) => {
  await page.goto((await newestMail("tomas@rivera.example")).link);
  // Has to come after the page is opened and before the button is pressed. The POST does its work
  // and then loses its answer, so the seat is taken although the page never shows the code; the
  // recovery below succeeds for that reason.
  await desk("/refuse-next", { path: "/membership/invite", method: "POST", break_off: true, after_work: true });
  await page.getByRole("button", { name: "Accept the Invitation" }).click();
  await page.getByRole("button", { name: "Recover Access Code" }).click();
  await page.getByLabel("Registered Email Address").fill("tomas@rivera.example");
  await page.keyboard.press("Enter");
  // Until this text appears, the newest mail may still be the invitation.
  await expect(page.getByText("Recovery links remain valid")).toBeVisible();
  await page.goto((await newestMail("tomas@rivera.example")).link);
  await page.getByRole("button", { name: "Reveal My Access Code" }).click();
  await page.getByRole("button", { name: "Enter the House" }).click();
  await page.keyboard.press("Enter");
  await acceptTerms(page, "Tomás Rivera");
});

test("a member who lost their code gets another, and the old one is worth nothing", async ({ page }) => {
  await page.goto(GATE);
  await page.getByRole("button", { name: "Enter", exact: true }).click();
  await page.getByRole("button", { name: "Lost your access code?" }).click();
  await page.getByLabel("Registered Email Address").fill("mei@tanaka.example");
  await page.keyboard.press("Enter");
  await page.getByRole("button", { name: "Return to Sign In" }).click();
  await page.goto((await newestMail("mei@tanaka.example")).link);
  await expect(page.getByText("Account Recovery")).toBeVisible();
  await page.getByRole("button", { name: "Reveal My Access Code" }).click();
  await page.getByRole("button", { name: "Enter the House" }).click();
  const code = page.getByPlaceholder("ACCESS CODE");
  // Waits until the page has put the new code into the field. Filled in sooner, the old code could
  // be overwritten by the new one, and the refusal below would not come.
  await expect(code).not.toHaveValue("");
  await code.fill("ZQ-MEI-MARINA");
  await page.keyboard.press("Enter");
  await expect(page.getByRole("alert")).toHaveText("That code is not recognised.");
});
