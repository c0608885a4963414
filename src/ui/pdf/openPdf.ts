import { getDocument, PasswordResponses, PDFWorker, version } from "pdfjs-dist/legacy/build/pdf.mjs";
import Reader from "pdfjs-dist/legacy/build/pdf.worker.min.mjs?worker";
import { OpenedPdf } from "./OpenedPdf";
import { loadTimesLetters } from "./timesLetters";

/** Where the reader finds character maps, fonts and decoders; `web/pdfFiles.ts` puts them into a built site. */
const files = import.meta.env.DEV
  ? import.meta.url.replace(/src\/ui\/pdf\/.*/, "node_modules/pdfjs-dist/")
  : `${location.origin}/assets/pdf-${version}/`;

interface Opening {
  /** The document is locked; `isAgain` when a password was wrong. */
  onLocked: (unlock: (password: string) => void, isAgain: boolean) => void;
  onOpen: (pdf: OpenedPdf) => void;
  /** The bytes are no PDF that can be read. */
  onDamaged: () => void;
  /** The reader itself didn't start. */
  onFailure: (reason: unknown) => void;
}

/** Reads a PDF in a worker of its own, until it is stopped. Scripts in the document have nothing here to run them. */
export function openPdf(content: Blob, { onLocked, onOpen, onDamaged, onFailure }: Opening): () => void {
  const port = new Reader();
  let isWanted = true;
  port.onerror = ({ message }) => {
    if (isWanted) onFailure(new Error(message || "The PDF reader didn't start"));
  };
  const open = async () => {
    const task = getDocument({
      data: await content.arrayBuffer(),
      worker: PDFWorker.create({ port, verbosity: 0 }),
      cMapUrl: `${files}cmaps/`,
      standardFontDataUrl: `${files}standard_fonts/`,
      wasmUrl: `${files}wasm/`,
      iccUrl: `${files}iccs/`,
      useWorkerFetch: true,
      isEvalSupported: false,
      verbosity: 0,
    });
    task.onPassword = (unlock: (password: string) => void, reason: number) => {
      if (isWanted) onLocked(unlock, reason === PasswordResponses.INCORRECT_PASSWORD);
    };
    const [pdf] = await Promise.all([task.promise.then(OpenedPdf.of), loadTimesLetters()]);
    if (isWanted) onOpen(pdf);
  };
  open().catch(() => {
    if (isWanted) onDamaged();
  });
  return () => {
    isWanted = false;
    port.terminate();
  };
}
