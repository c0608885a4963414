import { openExternalUrl } from "../../../shell/links/openExternalUrl";
import { WordButton } from "../../../ui/primitives/WordButton";
import type { OpenedPage } from "../useOpenedSource";
import styles from "./modes.module.css";

const isOwnOrigin = (url: string) => !URL.canParse(url) || new URL(url).origin === window.location.origin;

/** A page of the terminal's own origin could leave a frame that may run scripts and keep its origin. */
const framePermissions = (url: string) =>
  ["allow-scripts", "allow-popups", "allow-popups-to-escape-sandbox", isOwnOrigin(url) ? "" : "allow-same-origin"]
    .filter(Boolean)
    .join(" ");

interface WebPageModeProps {
  url: string;
  page: OpenedPage;
}

/** A web page: the text that the House's reader found in it, or the page itself. */
export function WebPageMode({ url, page: { preview, reading, error, live, setLive } }: WebPageModeProps) {
  if (!url) return null;
  const paragraphs = preview?.paragraphs ?? [];
  const canSwitch = preview?.embeddable || error !== "";
  return (
    <div className={styles.page}>
      <header className={styles.address}>
        <span title={url}>{url}</span>
        {canSwitch ? (
          <WordButton onClick={() => setLive(!live)}>{live ? "READER" : preview ? "LIVE" : "TRY LIVE"}</WordButton>
        ) : null}
        <WordButton sign="arrowOut" onClick={() => void openExternalUrl(url)}>
          OPEN IN NEW TAB
        </WordButton>
      </header>
      {live ? (
        <>
          {paragraphs.length === 0 ? (
            <p className={styles.note}>If this page stays blank, the site refuses embedding — use OPEN IN NEW TAB.</p>
          ) : null}
          <iframe
            key={url}
            title="Split view page"
            src={url}
            sandbox={framePermissions(url)}
            referrerPolicy="no-referrer"
            className={styles.frame}
          />
        </>
      ) : (
        // biome-ignore lint/a11y/noNoninteractiveTabindex: a scrolling region must be reachable by keyboard
        <article className={styles.reader} tabIndex={0}>
          {reading ? <p role="status">READING THE PAGE…</p> : null}
          {preview?.title ? <h2 className={styles.heading}>{preview.title}</h2> : null}
          {paragraphs.map((paragraph, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a page may say the same twice
            <p key={at}>{paragraph}</p>
          ))}
          {reading || paragraphs.length > 0 ? null : (
            <p>
              {error || "This page could not be read. Ask the Desk for an in-chat summary, or open it in a new tab."}
            </p>
          )}
        </article>
      )}
      <footer className={styles.note}>
        READER SHOWS THE PAGE'S TEXT — THE ASSISTANT CAN SEE IT. LIVE EMBEDS THE ORIGINAL SITE WHERE THE SITE PERMITS.
      </footer>
    </div>
  );
}
