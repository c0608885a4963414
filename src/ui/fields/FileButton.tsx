import { type ComponentProps, useRef } from "react";
import { PortalButton } from "../primitives/PortalButton";
import { WordButton } from "../primitives/WordButton";

interface FileButtonProps extends Omit<ComponentProps<typeof WordButton>, "onClick"> {
  /** A file is under way; another one has to wait. */
  busy: boolean;
  /** What the chooser offers: ".pdf,.png". */
  accept?: string;
  onFile: (file: File) => void;
  /** Given at all, it stands in a frame: as the button that leads on, or as another one. */
  primary?: boolean;
}

/** A word to press that lets the member choose one file. */
export function FileButton({ busy, accept, onFile, primary, sign, quiet, ...given }: FileButtonProps) {
  const chooser = useRef<HTMLInputElement>(null);
  const button = {
    ...given,
    "aria-disabled": busy,
    onClick: () => {
      if (!busy) chooser.current?.click();
    },
  };
  return (
    <>
      {primary === undefined ? (
        <WordButton {...button} sign={sign} quiet={quiet} />
      ) : (
        <PortalButton {...button} small primary={primary} />
      )}
      <input
        ref={chooser}
        type="file"
        accept={accept}
        hidden
        disabled={busy}
        onChange={({ target }) => {
          const [file] = target.files ?? [];
          // Only an empty chooser reports the same file again.
          target.value = "";
          if (file) onFile(file);
        }}
      />
    </>
  );
}
