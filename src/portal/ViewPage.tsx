import type { ReactNode } from "react";
import { LazyPart } from "../ui/LazyPart";
import type { ViewRequest } from "./state/terminalStore";
import { useTerminal } from "./state/useTerminal";
import styles from "./ViewPage.module.css";

/** A view in the conversation's place, with what it was asked for. It scrolls, and measures itself like a panel. */
export function ViewPage({ children }: { children: (request: Partial<ViewRequest>) => ReactNode }) {
  const request = useTerminal(({ viewRequest }) => viewRequest);
  return (
    <main className={styles.page}>
      <LazyPart>{children(request ?? {})}</LazyPart>
    </main>
  );
}
