import type { ComponentProps } from "react";
import { DocumentViewer } from "../../vault/documents/DocumentViewer";

/** The sealed certificate of a signature. */
export const SignatureCertificateView = (viewer: ComponentProps<typeof DocumentViewer>) => (
  <DocumentViewer titleOverride="Signing certificate" {...viewer} />
);
