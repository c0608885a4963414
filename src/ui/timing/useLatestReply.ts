import { useCallback, useEffect, useRef } from "react";

/**
 * Tells whether a reply still counts. Call the result when a request starts and ask what it returns when the reply is
 * there: no once a newer request has started or the view is gone. New terms only cover a view: whatever shows that it
 * waits must end without this.
 */
export function useLatestReply(): () => () => boolean {
  const newest = useRef(0);
  useEffect(
    () => () => {
      newest.current += 1;
    },
    [],
  );
  return useCallback(() => {
    newest.current += 1;
    const mine = newest.current;
    return () => newest.current === mine;
  }, []);
}
