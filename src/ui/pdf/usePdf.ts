import { useEffect, useState } from "react";
import type { OpenedPdf } from "./OpenedPdf";

type PdfState =
  | { step: "opening" | "empty" | "damaged" }
  | { step: "locked"; unlock: (password: string) => void; isAgain: boolean }
  | { step: "open"; pdf: OpenedPdf };

/** Opens a PDF; the reader comes with the first one. What keeps it from coming is left to the error boundary around. */
export function usePdf(content: Blob): PdfState {
  const [shown, setShown] = useState<{ content: Blob; state: PdfState }>();
  const [failure, setFailure] = useState<{ reason: unknown }>();

  useEffect(() => {
    const show = (state: PdfState) => setShown({ content, state });
    if (content.size === 0) return show({ step: "empty" });
    let isWanted = true;
    let stop = () => {};
    const onFailure = (reason: unknown) => setFailure({ reason });
    import("./openPdf").then(({ openPdf }) => {
      if (!isWanted) return;
      stop = openPdf(content, {
        onLocked: (open, isAgain) => {
          const unlock = (password: string) => {
            show({ step: "opening" });
            open(password);
          };
          show({ step: "locked", unlock, isAgain });
        },
        onOpen: (pdf) => show(pdf.sizes.length ? { step: "open", pdf } : { step: "empty" }),
        onDamaged: () => show({ step: "damaged" }),
        onFailure,
      });
    }, onFailure);
    return () => {
      isWanted = false;
      stop();
    };
  }, [content]);

  if (failure) throw failure.reason;
  return shown?.content === content ? shown.state : { step: "opening" };
}
