import { type ReactNode, useState } from "react";
import { flushSync } from "react-dom";
import { Outcome } from "../../session/actions/Outcome";
import type { Told } from "../../session/actions/useAction";
import { Choice } from "../../ui/fields/Choice";
import { PanelHead } from "../../ui/panels/PanelHead";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { WordButton } from "../../ui/primitives/WordButton";
import styles from "./OfficerFrame.module.css";

interface OfficerFrameProps {
  title: string;
  /** Stands before the buttons. */
  note?: ReactNode;
  send: { label: string; enabled: boolean; busy: boolean; onPress: () => void };
  /** Forgets what was written; it is the officer's until it is sent or cancelled. */
  drop: () => void;
  onCancel?: () => void;
  told: Told;
  /** The conversation with the Desk. */
  talk: ReactNode;
  /** What the officer is working on, and what it is called where only one of the two fits. */
  sheet: ReactNode;
  sheetName: string;
}

/** What an officer of the House writes for a member, beside a conversation with the Desk about it. */
export function OfficerFrame({ title, note, send, drop, onCancel, told, talk, sheet, sheetName }: OfficerFrameProps) {
  const [shown, setShown] = useState<"talk" | "sheet">("sheet");
  return (
    <section aria-label={title} className={styles.officer}>
      <PanelHead title={title}>
        {note}
        {onCancel ? (
          <WordButton
            quiet
            // It moves under the pointer as the other one shrinks.
            disabled={send.busy}
            onClick={() => {
              drop();
              onCancel();
            }}
          >
            CANCEL
          </WordButton>
        ) : null}
        <PortalButton
          primary
          small
          disabled={!send.enabled || send.busy}
          onClick={() => {
            // What can't be sent as it is must be in sight.
            flushSync(() => setShown("sheet"));
            send.onPress();
          }}
        >
          {send.busy ? "SENDING…" : send.label}
        </PortalButton>
      </PanelHead>
      <div className={styles.told}>
        <Outcome told={told} />
      </div>
      <div className={styles.choice}>
        <Choice
          label="What is shown"
          choices={[
            { id: "talk", label: "CONVERSATION" },
            { id: "sheet", label: sheetName },
          ]}
          chosen={shown}
          onChoose={setShown}
        />
      </div>
      <div className={styles.panes} data-shown={shown}>
        <div className={styles.talk}>{talk}</div>
        <div className={styles.sheet}>{sheet}</div>
      </div>
    </section>
  );
}
