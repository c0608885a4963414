import { useState } from "react";
import { LazyPart } from "../../../ui/lazy/LazyPart";
import { lazyView } from "../../../ui/lazy/lazyView";
import { useTerminal } from "../../state/useTerminal";

const OpenPanel = lazyView(async () => (await import("./OpenPanel")).OpenPanel);

/** The panel beside this conversation. It is loaded when it is first opened, and stays from then on. */
export function ConciergePanel() {
  const open = useTerminal(({ concierge }) => concierge.panel.open);
  const [used, setUsed] = useState(false);
  if (open && !used) setUsed(true);
  return used ? (
    <LazyPart>
      <OpenPanel />
    </LazyPart>
  ) : null;
}
