import { afterEach, expect, test, vi } from "vitest";
import { saveChart } from "../chat/chartCard/saveChart";
import { submitEscrowEvidence } from "../mandates/rooms/payments/escrowEvidence";
import { uploadVaultDocument } from "../mandates/submissions/vaultDocumentUpload";
import { standInHouse } from "../session/standInHouse";
import { API_BASE_URL } from "../shell/apiAddresses";
import { isPageHeld } from "../shell/leaveReasons";
import type { ChartSpec } from "../ui/charts/chartSpec";
import { fileInVault } from "../vault/upload/sendToVault";

afterEach(() => void vi.unstubAllGlobals());

const paper = new File(["paper"], "paper.pdf");
const chart: ChartSpec = { type: "bar", title: "", x: [], series: [], unit: "", source: "", estimate: false };

test.each([
  ["proof of who one is, and of funds", () => fileInVault(paper)],
  ["a mandate's paper", () => uploadVaultDocument(paper)],
  ["a transfer's receipt", () => submitEscrowEvidence("R", "P", { receipt: paper, reference: "T-1", amount: "" })],
  ["a chart", () => saveChart(API_BASE_URL, "t", chart, "data:")],
])(
  "%s is filed for its member alone, where their firm allows that, and the page asks first from the press on",
  async (_what, file) => {
    for (const [allow_private, visibility] of [
      [true, "private"],
      [false, undefined],
    ] as const) {
      const sent = standInHouse({
        "GET /auth/me": () => {
          expect(isPageHeld()).toBe(true);
          return { org: { allow_private } };
        },
        "POST /workspace/upload-doc": { id: "D1" },
        "POST /workspace/save": { id: "D1" },
      });
      await file();
      const filed = sent.filter(({ route }) => route.startsWith("POST /workspace/"));
      // The set folds the requests of one filing together, so a single request with another
      // visibility would add a second member. A filing that sent nothing fails too, as an empty
      // set doesn't equal one that holds undefined.
      expect(new Set(filed.map(({ body }) => body.visibility))).toEqual(new Set([visibility]));
      expect(isPageHeld()).toBe(false);
    }
  },
);
