import { type ReactNode, useLayoutEffect, useState } from "react";
import { awaitCode } from "../focus/recentPress";

type View<Props> = (props: Props) => ReactNode;

interface LazyCode<Props> {
  load: () => Promise<View<Props>>;
  /** What has come. */
  view?: View<Props>;
}

function LazyView<Props extends object>({ code, props }: { code: LazyCode<Props>; props: Props }) {
  const [View, setView] = useState(() => code.view);
  const [failure, setFailure] = useState<{ reason: unknown } | null>(null);
  useLayoutEffect(() => {
    if (View) return;
    const hasCome = awaitCode();
    code
      .load()
      .finally(hasCome)
      .then(
        (view) => {
          code.view = view;
          setView(() => view);
        },
        (reason) => setFailure({ reason }),
      );
  }, [code, View]);
  // The error boundary around it tells.
  if (failure) throw failure.reason;
  return View ? <View {...props} /> : null;
}

/**
 * A view whose code comes when it is first shown. React's own `lazy` holds a view back for a third of a second after
 * its place was empty, and never asks again for code that didn't come.
 */
export function lazyView<Props extends object>(load: LazyCode<Props>["load"]): View<Props> {
  const code: LazyCode<Props> = { load };
  return (props) => <LazyView code={code} props={props} />;
}
