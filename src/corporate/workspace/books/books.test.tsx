import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { clearAllClientSessionCaches } from "../../../session/sessionCaches";
import { refused, standInHouse } from "../../../session/standInHouse";
import { HouseProposals } from "./HouseProposals";
import { MyProjects } from "./MyProjects";
import { ProjectsInMotion } from "./ProjectsInMotion";

beforeEach(() => clearAllClientSessionCaches());
afterEach(() => vi.unstubAllGlobals());

const acts = { onOpen: vi.fn(), onEdit: vi.fn(), onDiscard: vi.fn() };
const project = (id: string, title: string, status = "submitted") => ({
  ...{ id, title, status, objective: "", category: "company_formation" },
  fields: { blueprint: { title, scope: `Scope of ${id}` } },
});

test.each([
  ["mandates", "NO PROJECTS YET — BUILD ONE", <MyProjects key="" {...acts} />],
  ["proposals", "NO PROPOSALS FROM THE HOUSE YET", <HouseProposals key="" />],
  ["projects", "NO PROJECTS IN MOTION YET", <ProjectsInMotion key="" />],
])("%s that couldn't be read never read as none", async (name, none, tab) => {
  let answer: object = refused(500, "");
  standInHouse({ [`GET /corporate/${name}`]: () => answer });
  const screen = await render(tab);
  await expect.element(screen.getByRole("alert")).toHaveTextContent(/could not read/);
  await expect.element(screen.getByText(none)).not.toBeInTheDocument();
  answer = { [name]: [] };
  await screen.getByRole("button", { name: "Retry" }).click();
  await expect.element(screen.getByText(none)).toBeVisible();
});

test("one project is unfolded at a time, and one that is folded keeps what can be taken back", async () => {
  const mandates = [project("CP-1", "Fleet"), project("CP-2", "Clinics"), { ...project("CP-3", "Ledger"), fields: {} }];
  standInHouse({ "GET /corporate/mandates": { mandates } });
  const onEdit = vi.fn();
  const screen = await render(<MyProjects {...acts} onEdit={onEdit} />);
  const fleet = screen.getByRole("button", { name: "Fleet · Company Establishment & Structuring" });
  await fleet.click();
  await screen.getByText("Scope of CP-1").click();
  await screen.getByRole("textbox").fill("Vans");
  await screen.getByRole("button", { name: "SAVE" }).click();
  expect(onEdit).toHaveBeenCalledExactlyOnceWith(
    mandates[0],
    expect.objectContaining({ scope: "Vans" }),
    expect.objectContaining({ patch: { scope: "Vans" } }),
  );
  await screen.getByRole("button", { name: /^Clinics/ }).click();
  await expect.element(screen.getByText("Vans")).not.toBeVisible();
  await expect.element(screen.getByText("Scope of CP-2")).toBeVisible();
  await fleet.click();
  await expect.element(screen.getByRole("button", { name: "UNDO LAST CHANGE" })).toBeVisible();
  await expect.element(screen.getByRole("button", { name: /^Ledger/ })).not.toBeInTheDocument();
});

test("a draft is discarded once that is confirmed, and a failure leaves the question open", async () => {
  const mandates = [project("CP-1", "Fleet", "draft"), project("CP-2", "Clinics", "draft"), project("CP-3", "Ledger")];
  standInHouse({ "GET /corporate/mandates": { mandates } });
  const onDiscard = vi.fn().mockRejectedValueOnce(new Error("Not now."));
  const screen = await render(<MyProjects {...acts} onDiscard={onDiscard} />);
  const discards = screen.getByRole("button", { name: "DISCARD DRAFT" });
  const confirm = screen.getByRole("button", { name: "CONFIRM DISCARD" });
  await discards.nth(1).click();
  await discards.nth(0).click();
  await expect.element(screen.getByRole("listitem").nth(1)).not.toHaveTextContent("CONFIRM");
  await confirm.click();
  await expect.element(confirm).toBeEnabled();
  await confirm.click();
  await expect.element(confirm).not.toBeInTheDocument();
  expect(onDiscard.mock.calls).toEqual([["CP-1"], ["CP-1"]]);
  await screen.getByRole("button", { name: "OPEN IN WORKSPACE" }).nth(1).click();
  expect(acts.onOpen).toHaveBeenCalledExactlyOnceWith(mandates[1]);
});

test("an answer to the House counts once it has it, and the projects are read again", async () => {
  const proposal = { id: "HP-1", title: "A charter", body: "", status: "sent", fields: { timeline: "Three months" } };
  let answer: object = refused(409, "That project has ended.");
  const sent = standInHouse({
    "GET /corporate/proposals": () => ({ proposals: [proposal] }),
    "GET /corporate/mandates": { mandates: [] },
    "POST /corporate/proposals/HP-1/respond": () => answer,
  });
  const screen = await render(
    <>
      <HouseProposals />
      <MyProjects {...acts} />
    </>,
  );
  const row = screen.getByRole("listitem");
  await expect.element(row).toHaveTextContent(/^A charterSENTTimeline: Three monthsACCEPTDECLINE$/);
  const accept = screen.getByRole("button", { name: "ACCEPT" });
  await accept.click();
  await expect.element(screen.getByRole("alert")).toHaveTextContent("That project has ended.");
  await expect.element(row).toHaveTextContent("SENT");
  const timesRead = () => sent.filter(({ route }) => route === "GET /corporate/mandates").length;
  const readBefore = timesRead();
  answer = {};
  proposal.status = "accepted";
  await accept.click();
  await expect.element(row).toHaveTextContent(/^A charterACCEPTEDTimeline: Three months$/);
  await expect.poll(timesRead).toBe(readBefore + 1);
  expect(sent.findLast(({ route }) => route.endsWith("/respond"))?.body).toEqual({ status: "accepted" });
});

test("a project in motion tells each step; steps that couldn't be read are not none", async () => {
  const milestones = [
    { id: "M-1", title: "Design", due: "March", status: "done" },
    { id: "M-2", title: "Launch", status: "pending" },
  ];
  standInHouse({
    "GET /corporate/projects": { projects: [project("CP-1", "Fleet", "active"), project("CP-2", "Clinics")] },
    "GET /corporate/projects/CP-1/milestones": { milestones },
    "GET /corporate/projects/CP-2/milestones": refused(500, ""),
  });
  const screen = await render(<ProjectsInMotion />);
  await expect.element(screen.getByText("Design")).toBeVisible();
  const steps = screen.getByRole("listitem").filter({ hasText: /^(Design|Launch)/ });
  expect(steps.elements().map((step) => step.textContent)).toEqual(["Design · due March · DONE", "Launch · PENDING"]);
  await expect.element(screen.getByRole("alert")).toHaveTextContent("The House could not read its milestones.");
});
