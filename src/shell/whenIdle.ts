/** Waits until nothing else does, but not for ever. */
export const whenIdle = () =>
  new Promise<unknown>((resolve) =>
    // Not every browser tells when it is idle.
    "requestIdleCallback" in window ? requestIdleCallback(resolve, { timeout: 500 }) : setTimeout(resolve, 50),
  );
