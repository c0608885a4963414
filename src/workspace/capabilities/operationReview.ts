import { writeInto } from "../../chat/memory/chatThreads";
import type { AiSurface } from "../../chat/stream/aiStreamTypes";
import { failureText } from "../../session/requests/replyFailure";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { liveValue } from "../../shell/liveValue";
import type { PanelWish } from "../splitView/panelCommand";
import type { Capability, CapabilityCatalog } from "./capabilityCatalog";
import type { HandleResult } from "./chatCapabilities";
import {
  createCapabilityProposal,
  decideCapabilityProposal,
  getCapabilityProposal,
  type OperationReceipt,
} from "./operationReceipts";

/** The operation whose receipt is open beside the conversation. */
export interface OpenOperation {
  receipt?: OperationReceipt;
  capability?: Capability;
  /** Why it didn't go well, or why nobody can say how it went. */
  error: string;
  /** A decision is on its way to the House. */
  deciding: boolean;
}

interface OperationHost {
  token: string;
  surface?: AiSurface;
  conversation: () => string;
  openPanel: (wish: PanelWish) => void;
  /** Says something in the conversation, in the House's name. */
  say: (text: string) => void;
  /** Says there what became of an operation, below what the member pressed; also when they have left it since. */
  conclude: (pressed: string, text: string) => void;
  /** Hears of everything that was recorded. */
  onReceipt: (receipt: OperationReceipt) => void;
  loadCatalog: (signal: AbortSignal) => Promise<CapabilityCatalog>;
  /** Begins a request that takes the place of the one before. */
  begin: () => AbortSignal;
  /** Aborted once the conversation is left. */
  stay: () => AbortSignal;
}

const hasFailed = ({ status }: OperationReceipt) => status === "failed" || status === "refused";
/** Its record was taken back since: the same can be ordered again. */
const isTakenBack = ({ record }: OperationReceipt) => ["withdrawn", "cancelled"].includes(record?.status ?? "");
const reasonOf = (receipt: OperationReceipt, otherwise = "") =>
  hasFailed(receipt) ? receipt.detail || receipt.error || otherwise : "";

/** What the conversation says about the operation that a message led to. */
function proposalResult({ status, record }: OperationReceipt): HandleResult {
  switch (status) {
    case "approval_required":
      return { handled: true, message: "Review the proposed action in the side panel, then Confirm or Cancel." };
    case "running":
      return { handled: true, message: "This action is processing. Open its history to check the saved result." };
    case "succeeded":
      return { handled: true, message: `This action was already recorded as ${record.id}. Its receipt is open.` };
    case "rejected":
      return {
        handled: true,
        error: true,
        message: "This action was cancelled. Send the request again to prepare a new proposal.",
      };
    default:
      return {
        handled: true,
        error: true,
        message:
          "This action was not completed. Its receipt is open. Send the request again to prepare a new proposal.",
      };
  }
}

/** How a decision ended, as the conversation keeps it; "" while that isn't known, and where the receipt alone tells it. */
function outcomeOf({ status, record }: OperationReceipt): string {
  if (status === "rejected") return "Action cancelled. No business record was created.";
  return record ? `Recorded ${record.entity_type.replaceAll("_", " ")} ${record.id}. Status: ${record.status}.` : "";
}

const NOT_ASKED = { for: "", requestId: "" };

/** Proposes a conversation's operations and has the member decide on them. Only a verified receipt counts as done. */
export function createOperationReview(host: OperationHost) {
  const { token, surface = "client-concierge" } = host;
  const open = liveValue<OpenOperation>({ error: "", deciding: false });
  const change = (changes: Partial<OpenOperation>) => open.set({ ...open.get(), ...changes });
  const reported = new Set<string>();
  /** A repeated request is the same one until it failed or was taken back: it must not make a second record. */
  let asked = NOT_ASKED;

  function show(receipt: OperationReceipt, capability: Capability, otherwise?: string): void {
    change({ receipt, capability, error: reasonOf(receipt, otherwise) });
    host.openPanel({
      type: "custom",
      key: "chat_operation",
      title: capability.label,
      entity_type: "chat_operation",
      entity_id: receipt.id,
    });
  }

  /** Takes notice of how an operation ended. */
  function settle(receipt: OperationReceipt): void {
    if (receipt.status === "rejected" || hasFailed(receipt)) asked = NOT_ASKED;
    if (receipt.status !== "succeeded" || reported.has(receipt.id)) return;
    reported.add(receipt.id);
    host.onReceipt(receipt);
  }

  return {
    open,

    async propose(capability: Capability, args: ReplyRecord, signal: AbortSignal): Promise<HandleResult> {
      const request = JSON.stringify([capability.id, args]);
      const send = () => {
        if (asked.for !== request) asked = { for: request, requestId: crypto.randomUUID() };
        const { requestId } = asked;
        const proposeIn = (conversationId: string) =>
          createCapabilityProposal(
            { capabilityId: capability.id, arguments: args, conversationId, requestId },
            { token, signal },
          );
        return writeInto(API_BASE_URL, token, surface, host.conversation(), proposeIn);
      };
      let receipt = await send();
      if (isTakenBack(receipt)) {
        asked = NOT_ASKED;
        receipt = await send();
      }
      signal.throwIfAborted();
      show(receipt, capability, "The action was not completed.");
      settle(receipt);
      return proposalResult(receipt);
    },

    /**
     * Confirms or cancels the open operation. Once that is on its way nothing takes it back, for the House may have
     * done it by then; how it ended is told even if the member has opened another one.
     */
    async decide(verdict: "confirm" | "reject"): Promise<void> {
      const { receipt: decided, deciding } = open.get();
      if (deciding || decided?.status !== "approval_required") return;
      const stay = host.stay();
      const tell = (error: string, receipt: OperationReceipt = decided) => {
        if (open.get().receipt?.id === decided.id) change({ receipt, error });
        else if (error) host.say(error);
      };
      change({ deciding: true, error: "" });
      try {
        const receipt = await decideCapabilityProposal(decided, verdict, { token });
        const outcome = outcomeOf(receipt);
        if (outcome && !reported.has(receipt.id)) host.conclude(verdict === "confirm" ? "Confirm" : "Cancel", outcome);
        if (stay.aborted) return;
        tell(reasonOf(receipt, "The action failed. Review its receipt before trying again."), receipt);
        settle(receipt);
      } catch (failure) {
        const reason = failureText(failure, "The response could not be confirmed.");
        if (!stay.aborted) tell(`${reason} Retry this same action to recover its server receipt.`);
      } finally {
        change({ deciding: false });
      }
    },

    /** Opens an earlier operation as it stands by now; answers why that can't be, "" when it can. */
    async openReceipt(earlier: OperationReceipt): Promise<string> {
      const signal = host.begin();
      try {
        const receipt = await getCapabilityProposal(earlier, { token, signal });
        const { capabilities } = await host.loadCatalog(signal);
        const capability = capabilities.find(({ id }) => id === receipt.capability_id);
        if (!capability || capability.available === false) return "This action is no longer available to your account.";
        show(receipt, capability);
        return "";
      } catch (failure) {
        return signal.aborted ? "" : failureText(failure, "The receipt could not be read. Please retry.");
      }
    },

    /** Opens the workflow that the recorded thing belongs to. */
    openRecord(): void {
      const { receipt, capability } = open.get();
      if (!receipt?.record || !capability) return;
      const { entity_type, id } = receipt.record;
      const { panel_id: key, label: title } = capability;
      host.openPanel({ type: "custom", key, title, entity_type, entity_id: String(id) });
    },
  };
}
