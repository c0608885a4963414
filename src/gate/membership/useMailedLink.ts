import { useCallback, useEffect, useState } from "react";

interface MailedLink<Told> {
  /** What the House tells about the link; undefined until it has answered. */
  link: Told | undefined;
  /** Used up, expired, or not to be read: all the same to whoever opened it. */
  gone: boolean;
  /** To be called when using the link shows that it is gone. */
  retire: () => void;
}

/** Asks the House once what a mailed link stands for. `ask` answers null for one that no longer counts. */
export function useMailedLink<Told>(token: string, ask: (token: string) => Promise<Told | null>): MailedLink<Told> {
  const [link, setLink] = useState<Told>();
  const [gone, setGone] = useState(false);
  const retire = useCallback(() => setGone(true), []);
  useEffect(() => {
    let shown = true;
    ask(token)
      .catch(() => null)
      .then((told) => {
        if (!shown) return;
        if (told) setLink(told);
        else retire();
      });
    return () => {
      shown = false;
    };
  }, [token, ask, retire]);
  return { link, gone, retire };
}
