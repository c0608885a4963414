import { type ReactNode, Suspense } from "react";
import { ModuleErrorBoundary } from "./ModuleErrorBoundary";

/** Holds parts of a view that are loaded when first needed; one that fails leaves the rest of the view alone. */
export function LazyPart({ children }: { children: ReactNode }) {
  return (
    <ModuleErrorBoundary part>
      <Suspense fallback={null}>{children}</Suspense>
    </ModuleErrorBoundary>
  );
}
