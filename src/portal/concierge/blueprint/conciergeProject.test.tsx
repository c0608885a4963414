/*
 * Renders the corporate workspace with the concierge's project desk, and checks that showing the
 * blueprint only switches the workspace's tab and loses no text being edited.
 */
import { afterEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { ProjectAtHandContext } from "../../../corporate/drafts/projectAtHand";
import { openProjectDesk } from "../../../corporate/drafts/projectDesk";
import { ClientCorporateWorkspace } from "../../../corporate/workspace/ClientCorporateWorkspace";
import { standInHouse } from "../../../session/standInHouse";
import { createTerminalStore } from "../../state/terminalStore";
import { openPanel } from "../state/openPanelRequests";
import { conciergeProject } from "./conciergeProject";

// Takes back stubbed globals, so that none reaches a later test.
afterEach(() => void vi.unstubAllGlobals());

test("the workspace beside the conversation shows the blueprint in its own tab, and keeps what is half typed in another", async () => {
  const fields = { blueprint: { title: "Fleet", scope: "Vans" } };
  standInHouse({
    "GET /corporate/mandates": { mandates: [{ id: "CP-1", title: "Fleet", status: "submitted", fields }] },
    "GET /corporate/proposals": { proposals: [] },
    "GET /corporate/projects": { projects: [] },
  });
  const store = createTerminalStore({ seat: { role: "client", clientId: "CL-7" }, houseMode: "corporate" });
  const desk = openProjectDesk(conciergeProject(store));
  // The workspace has to be the open panel; otherwise show would look for the blueprint's own
  // panel and not switch the tab.
  openPanel(store, { type: "custom", key: "corporate_services" });
  // Kept by reference: toBe compares identity, so even an equal command issued anew would fail the
  // test.
  const { command } = store.get().concierge.panel;
  const screen = await render(
    <ProjectAtHandContext value={desk}>
      <ClientCorporateWorkspace section="services" />
    </ProjectAtHandContext>,
  );
  const projects = screen.getByRole("tab", { name: /^MY PROJECTS/ });
  const fleet = screen.getByRole("button", { name: "Fleet" });
  await projects.click();
  await fleet.click();
  await screen.getByText("Vans").click();
  // Typed but not saved, so the text exists only in the workspace when the tab changes.
  await screen.getByRole("textbox").fill("Vans and boats");

  desk.host.show();
  await expect.element(screen.getByRole("tab", { name: /^BUILD/ })).toHaveAttribute("aria-selected", "true");
  // Another command would be one more step for BACK.
  expect(store.get().concierge.panel.command).toBe(command);
  // Goes back to the same project without clicking its text again: the field must still be open,
  // with the words in it.
  await projects.click();
  await fleet.click();
  await expect.element(screen.getByRole("textbox")).toHaveValue("Vans and boats");
});
