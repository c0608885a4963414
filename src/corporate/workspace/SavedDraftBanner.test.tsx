/*
 * Checks that a saved draft's banner, once dismissed, stays away: on the same desk after another
 * draft is discarded, and in workspaces opened later on the same host. Both kinds of host go
 * through the same steps.
 */
import { afterEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { clearAllClientSessionCaches } from "../../session/sessionCaches";
import { standInHouse } from "../../session/standInHouse";
import { createEmptyCorporateBrief } from "../brief/sanitizeCorporateBrief";
import { draftAsRead } from "../drafts/draftSaves";
import { discardBlueprintDraft } from "../drafts/projectActions";
import { openProjectDesk, savedDraftOf } from "../drafts/projectDesk";
import { standInProjectHost } from "../drafts/standInProjectHost";
import { BuildTab } from "./BuildTab";
import { openWorkspace } from "./workspaceProject";

afterEach(() => {
  vi.unstubAllGlobals();
  // Both cases use the same draft ids, so what one leaves stored would change what the other sees.
  clearAllClientSessionCaches();
  sessionStorage.clear();
});

const blueprint = createEmptyCorporateBrief({ title: "Fleet ERP", objective: "Track the fleet" });

test.each([
  ["its own conversation", openWorkspace("What have you in mind?").host],
  ["the concierge's", standInProjectHost()],
])("a draft that was dismissed in the workspace with %s stays away when another is discarded", async (_whose, host) => {
  // One record answers both the deletion and the reading, so that CP-1 is what is offered once
  // CP-2 is gone.
  const next_draft = { id: "CP-1", blueprint };
  standInHouse({
    "DELETE /corporate/project-draft/CP-2": { ok: true, next_draft },
    "GET /corporate/project-draft?draft_id=CP-1": next_draft,
  });
  const open = async (id: string) => {
    const desk = openProjectDesk(host);
    desk.store.change({ savedDraft: savedDraftOf(draftAsRead(host.form, id, { blueprint })) });
    const screen = await render(<BuildTab desk={desk} roleLabel="a private client" />);
    return { desk, screen, banner: screen.getByRole("region", { name: "Saved corporate project draft" }) };
  };
  const { desk, screen, banner } = await open("CP-1");
  await banner.getByRole("button", { name: "Dismiss saved draft banner" }).click();
  await discardBlueprintDraft(desk, "CP-2");
  // Without this check, the banner might be missing merely because no draft is on offer any more.
  expect(desk.store.get().savedDraft?.id).toBe("CP-1");
  await expect.element(banner).not.toBeInTheDocument();
  await screen.unmount();

  // Nor does it come back in the next workspace, which offers any other.
  const next = await open("CP-1");
  await expect.element(next.banner).not.toBeInTheDocument();
  await next.screen.unmount();
  // A second dismissal has to add to the first: if only the latest key were kept, CP-1 would show
  // again in the last opening.
  const other = await open("CP-3");
  await other.banner.getByRole("button", { name: "Dismiss saved draft banner" }).click();
  await other.screen.unmount();
  await expect.element((await open("CP-1")).banner).not.toBeInTheDocument();
});
