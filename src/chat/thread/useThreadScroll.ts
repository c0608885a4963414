import { useLayoutEffect, useRef } from "react";
import { createThreadView, type ThreadNews } from "./threadView";

/** Keeps in sight what was just asked, with the beginning of its reply, until the member scrolls. */
export function useThreadScroll({ newest, own, arriving, isTalk, first }: ThreadNews) {
  const scroller = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const thread = useRef<ReturnType<typeof createThreadView>>(null);

  useLayoutEffect(() => {
    if (!scroller.current || !content.current) return;
    thread.current ??= createThreadView(scroller.current, content.current);
    thread.current.hear({ newest, own, arriving, isTalk, first });
  }, [newest, own, arriving, isTalk, first]);

  useLayoutEffect(() => thread.current?.enter(), []);

  return { scroller, content };
}
