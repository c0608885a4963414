import { ownVisibility } from "../../../session/firmPrivacy";
import { askHouse, HouseRefusal } from "../../../session/requests/askHouse";
import { replyFailureText } from "../../../session/requests/replyFailure";
import { holdPage } from "../../../shell/leaveReasons";
import { sendToVault } from "../../../vault/upload/sendToVault";

/** What the chooser for a bank's receipt offers. */
export const RECEIPT_TYPES = ".pdf,.jpg,.jpeg,.png,.webp,.heic,.heif,.avif";

export interface EscrowEvidence {
  receipt: File | null;
  /** As the bank's receipt has it. */
  reference: string;
  /** In the instruction's currency, as `FigureField` gives it; "" for none. */
  amount: string;
}

const NOT_RECORDED = "The House could not record your payment evidence just now.";

/** Shows the House that the client has paid: the receipt goes into their Vault, then its reference to Finance. */
export async function submitEscrowEvidence(
  roomId: string,
  instructionId: string,
  { receipt, reference, amount }: EscrowEvidence,
): Promise<void> {
  const client_transfer_ref = reference.trim();
  const paid = amount.trim() ? Number(amount) : undefined;
  if (!receipt) throw new Error("Attach the bank transfer receipt.");
  if (!client_transfer_ref) throw new Error("Enter the transfer reference shown on your bank receipt.");
  if (paid !== undefined && !(Number.isFinite(paid) && paid > 0)) {
    throw new Error("Enter the amount you transferred, or leave it blank.");
  }
  const refused = "The receipt could not be uploaded.";
  const visibility = await ownVisibility();
  const { id } = await sendToVault(receipt, { visibility, otherwise: () => refused, unconfirmed: refused });
  const path = `/client/room/${encodeURIComponent(roomId)}/escrow-instructions/${encodeURIComponent(instructionId)}/evidence`;
  const body = {
    evidence_node_id: id,
    client_transfer_ref,
    ...(paid !== undefined && { paid_amount_minor: Math.round(paid * 100) }),
  };
  const letPageGo = holdPage("A receipt is on its way from the vault to Finance");
  try {
    await askHouse(path, { body, mayBeEmpty: true, otherwise: () => NOT_RECORDED });
  } catch (failure) {
    if (!(failure instanceof HouseRefusal && failure.status)) throw failure;
    throw new HouseRefusal(replyFailureText(failure.reply, NOT_RECORDED), failure.status, failure.reply);
  } finally {
    letPageGo();
  }
}
