import { useRef } from "react";
import { PortalButton, type PortalButtonProps } from "../primitives/PortalButton";

interface FilesButtonProps extends PortalButtonProps {
  /** What the chooser offers: "image/*,.pdf". */
  accept: string;
  onFiles: (files: File[]) => void;
}

/** A button that lets the member choose several files at once. */
export function FilesButton({ accept, onFiles, ...button }: FilesButtonProps) {
  const chooser = useRef<HTMLInputElement>(null);
  return (
    <>
      <PortalButton
        {...button}
        onClick={(press) => {
          press.stopPropagation();
          chooser.current?.click();
        }}
      />
      <input
        ref={chooser}
        hidden
        multiple
        type="file"
        accept={accept}
        onChange={({ target }) => {
          const files = [...(target.files ?? [])];
          // Only an empty chooser reports the same files again.
          target.value = "";
          if (files.length > 0) onFiles(files);
        }}
      />
    </>
  );
}
