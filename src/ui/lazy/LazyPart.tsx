import type { ReactNode } from "react";
import { Dialog } from "../dialogs/Dialog";
import { ModuleErrorBoundary } from "./ModuleErrorBoundary";

interface LazyPartProps {
  children: ReactNode;
  /** The part is a dialog, and what takes its place is another: a strip would lie behind or below the view. */
  dialog?: { label: string; onClose: () => void };
}

/** Holds parts of a view that are loaded when first needed; one that fails leaves the rest of the view alone. */
export function LazyPart({ children, dialog }: LazyPartProps) {
  return (
    <ModuleErrorBoundary part frame={dialog ? (strip) => <Dialog {...dialog}>{strip}</Dialog> : undefined}>
      {children}
    </ModuleErrorBoundary>
  );
}
