import { afterEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { AccountRecoveryForm } from "./AccountRecoveryForm";

const request = vi.fn<typeof fetch>();
const onBack = vi.fn();

afterEach(() => {
  vi.unstubAllGlobals();
  vi.resetAllMocks();
});

async function openForm() {
  vi.stubGlobal("fetch", request);
  const screen = await render(<AccountRecoveryForm onBack={onBack} />);
  return {
    screen,
    field: screen.getByRole("textbox"),
    send: screen.getByRole("button", { name: "Send Recovery Link" }),
  };
}

test("a link is asked for once, and its confirmation replaces the form", async () => {
  let answer: (reply: Response) => void = () => {};
  request.mockReturnValue(new Promise((resolve) => (answer = resolve)));
  const { screen, field, send } = await openForm();

  await expect.element(field).toHaveFocus();
  await field.fill("   ");
  await expect.element(send).toBeDisabled();
  await field.fill(" layla@haddad.example ");
  await send.click();
  await expect.element(screen.getByRole("button", { name: "Requesting…" })).toBeDisabled();
  await expect.element(screen.getByRole("button", { name: "Back" })).toBeDisabled();
  answer(new Response("", { status: 202 }));

  await expect.element(screen.getByText(/^If an active account is registered/)).toHaveFocus();
  await expect.element(field).not.toBeInTheDocument();
  expect(request).toHaveBeenCalledExactlyOnceWith(
    `${API_BASE_URL}/auth/recover`,
    expect.objectContaining({ method: "POST", body: '{"email":"layla@haddad.example"}' }),
  );
  await screen.getByRole("button", { name: "Back to Access Code" }).click();
  expect(onBack).toHaveBeenCalledOnce();
});

test.each([
  [Response.json({ detail: "Come back at noon." }, { status: 429 }), "Come back at noon."],
  [
    Response.json({ detail: [{ msg: "no" }] }, { status: 429 }),
    "Too many recovery requests. Please wait before trying again.",
  ],
  [new Response("", { status: 422 }), "Please enter a valid email address."],
  [new DOMException("late", "TimeoutError"), "Recovery request timed out — please try again."],
  [new TypeError("Failed to fetch"), "Unable to reach the authentication service. Please try again."],
])("a request that fails says why and gives the address back to correct", async (answer, alert) => {
  if (answer instanceof Response) request.mockResolvedValue(answer);
  else request.mockRejectedValue(answer);
  const { screen, field, send } = await openForm();
  await field.fill("layla@haddad.example");
  await send.click();
  await expect.element(screen.getByRole("alert")).toHaveTextContent(alert);
  await expect.element(field).toHaveValue("layla@haddad.example");
  await expect.element(field).toHaveFocus();
});
