import { useRef, useState } from "react";
import { canvasReadsTrue } from "../../shell/canvasReadsTrue";
import { CheckField, TextField } from "../../ui/fields/Field";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { WordButton } from "../../ui/primitives/WordButton";
import { SignaturePad } from "./SignaturePad";
import { ESIGN_CONSENT_TEXT, type SignSubmission } from "./signatureRequests";
import styles from "./signatures.module.css";

interface SignatureFormProps {
  name: string;
  onName: (name: string) => void;
  busy: boolean;
  onSign: (submission: SignSubmission) => void;
}

/** Where the client signs: their name, typed or drawn, and their consent. */
export function SignatureForm({ name, onName, busy, onSign }: SignatureFormProps) {
  // Otherwise noise would be signed.
  const [canDraw] = useState(canvasReadsTrue);
  const [drawn, setDrawn] = useState(false);
  const [inked, setInked] = useState(false);
  const [consents, setConsents] = useState(false);
  const surface = useRef<HTMLCanvasElement>(null);
  const signer = name.trim();
  const canSign = Boolean(signer) && consents && (!drawn || inked) && !busy;

  const choose = (draws: boolean) => {
    setDrawn(draws);
    // A drawing goes with its pad.
    setInked(false);
  };
  const clear = () => {
    const canvas = surface.current;
    canvas?.getContext("2d")?.clearRect(0, 0, canvas.width, canvas.height);
    // A phone may have been turned since the first stroke.
    canvas?.style.removeProperty("aspect-ratio");
    setInked(false);
  };

  return (
    <form
      className={styles.form}
      onSubmit={(event) => {
        event.preventDefault();
        if (!canSign) return;
        const signature_data = drawn ? (surface.current?.toDataURL("image/png") ?? "") : signer;
        onSign({ signer_name: signer, signature_kind: drawn ? "drawn" : "typed", signature_data });
      }}
    >
      <TextField
        label="Full legal name"
        placeholder="As it should appear on the record"
        autoComplete="name"
        readOnly={busy}
        value={name}
        onChange={({ target }) => onName(target.value)}
      />
      <div className={styles.hand}>
        {canDraw ? (
          <div className={styles.ways}>
            <WordButton aria-pressed={!drawn} onClick={() => choose(false)}>
              Typed
            </WordButton>
            <WordButton aria-pressed={drawn} onClick={() => choose(true)}>
              Drawn
            </WordButton>
            {drawn ? (
              <WordButton quiet className={styles.clear} onClick={clear}>
                CLEAR
              </WordButton>
            ) : null}
          </div>
        ) : null}
        {drawn ? (
          <SignaturePad surface={surface} onInk={() => setInked(true)} />
        ) : (
          <p className={styles.typed} data-empty={!signer}>
            {signer || "Your signature"}
          </p>
        )}
      </div>
      <CheckField
        label={ESIGN_CONSENT_TEXT}
        disabled={busy}
        checked={consents}
        onChange={({ target }) => setConsents(target.checked)}
      />
      <PortalButton primary full type="submit" disabled={!canSign}>
        {busy ? "Recording…" : "Sign the document"}
      </PortalButton>
    </form>
  );
}
