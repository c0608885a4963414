/*
 * Asks for a held press before a client's acceptance of the quoted total is passed on. The dialog
 * changes nothing itself: it shows the figure from the deal's quote and leaves both the
 * instruction and the closing to its caller.
 */
import { Dialog } from "../../../ui/dialogs/Dialog";
import { deviceAedText } from "../../../ui/formats/moneyText";
import { HoldToConfirmButton } from "../../../ui/primitives/HoldToConfirmButton";
import { OrnamentDivider } from "../../../ui/primitives/OrnamentDivider";
import { WordButton } from "../../../ui/primitives/WordButton";
import type { DeskDeal } from "../bookRecords";
import styles from "./deals.module.css";

interface InstructionModalProps {
  deal: DeskDeal;
  onInstruct: () => void;
  onClose: () => void;
}

/** Records that a client accepts the House's figure, which can't be taken back. */
export function InstructionModal({ deal, onInstruct, onClose }: InstructionModalProps) {
  const { asset, quote, cls } = deal;
  // Without a quote there is no sum to accept, so nothing is drawn. The quote's status is not
  // looked at; when to open the dialog is the caller's decision.
  if (!quote) return null;
  return (
    <Dialog label="Instruction to the House" title="INSTRUCTION TO THE HOUSE" width={460} onClose={onClose}>
      <div className={styles.instruction}>
        <h3>{asset.title}</h3>
        <p className={styles.sum}>{deviceAedText(quote.total)}</p>
        <p className={styles.label}>All-in · fixed · nothing further</p>
        <OrnamentDivider />
        <p className={styles.quiet}>
          By instructing, you accept this figure and the House proceeds to execution. Funds move only through regulated
          escrow{cls === "property" ? ", releasing solely against clean title in your name" : ""}.
        </p>
        <HoldToConfirmButton
          onConfirm={() => {
            // The instruction goes first: if it throws, `onClose` is not reached and the dialog
            // isn't closed as though all had gone well.
            onInstruct();
            onClose();
          }}
        >
          Press & hold to instruct
        </HoldToConfirmButton>
        <WordButton quiet onClick={onClose}>
          NOT YET
        </WordButton>
      </div>
    </Dialog>
  );
}
