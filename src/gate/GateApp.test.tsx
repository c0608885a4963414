import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { recalibrateViewport } from "../shell/viewport/viewportCalibration";
import { ensureViewportProbe } from "../shell/viewport/viewportProbe";
import { GateApp } from "./GateApp";
import { readGateAddress } from "./gateAddress";

const address = location.href;
const request = vi.fn<typeof fetch>();

async function openGate(query = "") {
  history.replaceState(null, "", query || address);
  return render(<GateApp address={readGateAddress()} />);
}

async function openAccessCode(query = "?declined=1") {
  const gate = await openGate(query);
  await gate.getByLabelText("Access Code").fill(" ZQ-1 ");
  return { gate, enter: () => gate.getByRole("button", { name: "Enter", exact: true }).click() };
}

const installed = () =>
  vi.stubGlobal("matchMedia", (query: string) => ({ matches: query === "(display-mode: standalone)" }));

const say = (data: unknown) =>
  window.dispatchEvent(new MessageEvent("message", { origin: "http://localhost:5190", data }));

beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
  vi.stubGlobal("fetch", request);
});

afterEach(() => {
  history.replaceState(null, "", address);
  ensureViewportProbe()?.remove();
  vi.unstubAllGlobals();
  vi.useRealTimers();
  request.mockReset();
});

test.each([
  [Response.json({}, { status: 401 }), "That code is not recognised."],
  [new Response("", { status: 504 }), "Authentication service is temporarily busy — please try again in a moment."],
  [Response.json({ detail: "no" }, { status: 500 }), "The desk could not complete that request."],
  [new Response("<h1>Sign in to this network</h1>"), "The desk could not complete that request."],
  [new DOMException("late", "TimeoutError"), "Verification timed out — please try again."],
])("a sign-in that fails says why and keeps the code", async (answer, alert) => {
  if (answer instanceof Response) request.mockResolvedValue(answer);
  else request.mockRejectedValue(answer);
  const { gate, enter } = await openAccessCode();
  await enter();
  await expect.element(gate.getByRole("alert")).toHaveTextContent(alert);
  await expect.element(gate.getByLabelText("Access Code")).toHaveValue(" ZQ-1 ");
  await expect.element(gate.getByLabelText("Access Code")).toHaveFocus();
  expect(request).toHaveBeenCalledExactlyOnceWith(
    expect.stringMatching(/\/auth\/login$/),
    expect.objectContaining({ body: '{"code":"ZQ-1"}' }),
  );
});

test("an unreachable House is told, and retrying opens the same screen", async () => {
  request.mockRejectedValue(new TypeError("offline"));
  const { gate, enter } = await openAccessCode();
  await enter();
  await expect.element(gate.getByText("The desk is unreachable right now.")).toBeVisible();
  await gate.getByRole("button", { name: "Retry" }).click();
  await expect.element(gate.getByLabelText("Access Code")).toHaveValue("");
});

test.each([
  ["admits them", () => Response.json({ token: "t1", name: "Daniel" })],
  ["fails", () => Promise.reject(new TypeError("offline"))],
])("a member who has turned back stays where they are when their sign-in %s", async (_how, answer) => {
  let reply = () => {};
  request.mockImplementation(() => new Promise<void>((resolve) => (reply = resolve)).then(answer));
  const { gate, enter } = await openAccessCode();
  await enter();
  await gate.getByRole("button", { name: "Back" }).click();
  reply();
  await request.mock.results[0]?.value.catch(() => {});
  await gate.rerender(<GateApp address={readGateAddress()} />);
  await expect.element(gate.getByText("An institutional trading house for UAE property.")).toBeVisible();
  expect(document.body).not.toHaveTextContent("Entering as");
});

test("the installed gate greets the member, then shows the portal in its window until they leave it", async () => {
  installed();
  request.mockResolvedValue(Response.json({ token: "t1", portal: "client", role: "client" }));
  const { gate, enter } = await openAccessCode("?declined=1&thread=7");
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  await enter();
  await expect.element(gate.getByText("Entering as member — Private Client")).toBeVisible();
  await expect.poll(() => vi.getTimerCount()).toBe(1);
  vi.advanceTimersByTime(1100);
  vi.useRealTimers();

  const frame = gate.getByTestId("gate-standalone-portal-frame");
  await expect.element(frame).toHaveAttribute("src", "http://localhost:5190?thread=7&standalone=1#token=t1");
  expect(location.search).toBe("?thread=7");
  const first = frame.element();
  const address = first.getAttribute("src");
  ensureViewportProbe()?.style.setProperty("padding-top", "44px");
  expect(recalibrateViewport().safeTop).toBe(44);
  say({ type: "zq:standalone-token-refresh", portal: "client", token: "t2" });
  await gate.rerender(<GateApp address={readGateAddress()} />);
  expect(frame.element()).toBe(first);
  expect(first.getAttribute("src")).toBe(address);
  say({ type: "zq:standalone-auth", portal: "client", token: "t3" });
  await expect.element(frame).toHaveAttribute("src", "http://localhost:5190?standalone=1&sat=44#token=t3");
  expect(frame.element()).not.toBe(first);

  say({ type: "zq:standalone-logout", declined: true });
  await expect.element(gate.getByText(/Platform terms were declined/)).toBeVisible();
  await expect.element(gate.getByLabelText("Access Code")).toHaveValue("");
});

test("the browser's way back from the portal leads to an empty form", async () => {
  request.mockResolvedValue(Response.json({ token: "t1", name: "Daniel" }));
  const { gate, enter } = await openAccessCode();
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  await enter();
  await vi.waitFor(() => expect(document.body).toHaveTextContent("Entering as Daniel"));
  window.dispatchEvent(new PageTransitionEvent("pageshow", { persisted: true }));
  vi.useRealTimers();
  await expect.element(gate.getByLabelText("Access Code")).toHaveValue("");
});

test("the browser's way back leads through the screens, past a House that couldn't be reached", async () => {
  request.mockRejectedValue(new TypeError("offline"));
  const gate = await openGate();
  await gate.getByRole("button", { name: "Request Access" }).click();
  await gate.getByRole("button", { name: "I Hold a Code" }).click();
  await gate.getByLabelText("Access Code").fill("ZQ-1");
  await gate.getByRole("button", { name: "Enter", exact: true }).click();
  await gate.getByRole("button", { name: "Retry" }).click();
  await expect.element(gate.getByLabelText("Access Code")).toBeVisible();
  history.back();
  await expect.element(gate.getByLabelText("Full Name")).toBeVisible();
  history.back();
  await expect.element(gate.getByText("An institutional trading house for UAE property.")).toBeVisible();
  history.forward();
  await expect.element(gate.getByLabelText("Full Name")).toBeVisible();
});

test("without an access gate the member chooses a portal", async () => {
  installed();
  request.mockResolvedValue(Response.json({ gate: "disabled" }));
  const { gate, enter } = await openAccessCode();
  await enter();
  await gate.getByLabelText("Portal").selectOptions("broker");
  await gate.getByRole("button", { name: "Proceed" }).click();
  const frame = gate.getByTestId("gate-standalone-portal-frame");
  await expect.element(frame).toHaveAttribute("src", "http://localhost:5191?standalone=1");
});

test("a visitor sent by a portal isn't offered the app, unless the address asks for it", async () => {
  const gate = await openGate("?seat=client&install=1");
  const offer = gate.getByText("ZORV QENT · PRIVATE ENTRY");
  await expect.element(gate.getByText("Private Entry", { exact: true })).toBeVisible();
  expect(offer.query()).toBeNull();
  await gate.getByRole("button", { name: "Install Zorv Qent to Phone" }).click();
  await expect.element(gate.getByRole("dialog", { name: "INSTALL DESKTOP TERMINAL" })).toBeVisible();
});
