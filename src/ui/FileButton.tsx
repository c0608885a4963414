import { type ComponentProps, useRef } from "react";
import { WordButton } from "./primitives/WordButton";

interface FileButtonProps extends Omit<ComponentProps<typeof WordButton>, "onClick"> {
  /** A file is under way; another one has to wait. */
  busy: boolean;
  /** What the chooser offers: ".pdf,.png". */
  accept?: string;
  onFile: (file: File) => void;
}

/** A word to press that lets the member choose one file. */
export function FileButton({ busy, accept, onFile, ...button }: FileButtonProps) {
  const chooser = useRef<HTMLInputElement>(null);
  return (
    <>
      <WordButton
        {...button}
        aria-disabled={busy}
        onClick={() => {
          if (!busy) chooser.current?.click();
        }}
      />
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
