/*
 * Shows an access code and helps the member to keep it. Copying either relabels the button or,
 * when it fails, selects the code on the page and asks for a copy by hand. Going on doesn't depend
 * on a copy: the second button passes the same code to onCodeClaimed at any time.
 */
import { type ReactNode, useRef, useState } from "react";
import { UNREPEATABLE } from "../../shell/startup/unrepeatable";
import { copyText } from "../../ui/files/copyText";
import { asWritten } from "../../ui/styles/asWritten";
import { GateAlert, GateButton } from "../gateViewKit";
import styles from "./membership.module.css";
import { OutcomeText } from "./OutcomeText";

interface OneTimeCodeProps {
  code: string;
  onCodeClaimed: (code: string) => void;
  /** Whose code it is, and that it isn't shown again. */
  children: ReactNode;
}

/** An access code that the House shows once, to be copied before the member goes on. */
export function OneTimeCode({ code, onCodeClaimed, children }: OneTimeCodeProps) {
  const shown = useRef<HTMLElement>(null);
  const [copying, setCopying] = useState<"copied" | "refused">();

  const copy = async () => {
    try {
      await copyText(code);
      setCopying("copied");
    } catch {
      // Makes the alert's words true before they appear. The ref is null if the view was taken
      // down while the copy was pending.
      if (shown.current) getSelection()?.selectAllChildren(shown.current);
      setCopying("refused");
    }
  };

  return (
    <>
      <OutcomeText>
        <p>{children}</p>
        <code ref={shown} {...asWritten(styles.code)} {...UNREPEATABLE}>
          {code}
        </code>
      </OutcomeText>
      <GateAlert>
        {copying === "refused" ? "Your browser did not allow copying. The code is selected: copy it by hand." : null}
      </GateAlert>
      <GateButton onClick={copy}>{copying === "copied" ? "Copied" : "Copy Code"}</GateButton>
      <GateButton primary onClick={() => onCodeClaimed(code)}>
        Enter the House
      </GateButton>
    </>
  );
}
