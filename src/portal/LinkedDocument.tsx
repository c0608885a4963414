import { useState } from "react";
import { takeFromAddress } from "../shell/takeFromAddress";
import { LazyPart } from "../ui/lazy/LazyPart";
import { lazyView } from "../ui/lazy/lazyView";

const DocumentViewer = lazyView(async () => (await import("../vault/documents/DocumentViewer")).DocumentViewer);

const LINK = "vault_doc";

/** The document that a shared link to the terminal names. Once closed it is gone from the address, too. */
export function LinkedDocument() {
  const [id, setId] = useState(() => new URLSearchParams(window.location.search).get(LINK)?.trim() ?? "");
  if (!id) return null;
  const close = () => {
    setId("");
    takeFromAddress(LINK);
  };
  return (
    <LazyPart>
      <DocumentViewer nodeId={id} onClose={close} />
    </LazyPart>
  );
}
