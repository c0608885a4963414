/*
 * Shows one thread's letters, and below them a reply field and links into the member's web mail.
 * The letters are loaded by thread id; earlier pages are put before them in the same loaded
 * answer, and a later reading is joined to what was already showing. The reply keeps its text and
 * its request key under the thread's id, outside the component's own life. That key is stored
 * before the request goes out and dropped when the text changes or is delivered, so a repeated
 * attempt carries the same key and a new text another.
 */
import { Outcome } from "../../../session/actions/Outcome";
import { useAction } from "../../../session/actions/useAction";
import { LETTERS, useKeptText } from "../../../session/keptText/useKeptText";
import { LoadedView } from "../../../session/loading/LoadedView";
import { type Loaded, useLoaded } from "../../../session/loading/useLoaded";
import { TextAreaField } from "../../../ui/fields/Field";
import { useFocusKept } from "../../../ui/focus/useFocusKept";
import { formatIsoMinute } from "../../../ui/formats/houseTime";
import { PanelHead } from "../../../ui/panels/PanelHead";
import { ExternalLink } from "../../../ui/primitives/ExternalLink";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { WordButton } from "../../../ui/primitives/WordButton";
import { MailBody } from "../MailBody";
import styles from "../mail.module.css";
import { HOUSE_MAIL_DIRECTION_LABELS } from "../mailLabels";
import { safeComposeLink } from "../mailLinks";
import { type HouseLetter, type HouseThread, houseMirrorApi } from "./houseMirrorApi";
import { newReplyRequestKey } from "./houseThreads";

/**
 * The title of the body's frame uses the sender's name or address, not the label, so an unverified
 * letter still says where it came from.
 */
function Letter({ letter: { direction, from, ts, bodyHtml, body, attachments } }: { letter: HouseLetter }) {
  // `hasOwn` keeps a direction such as "constructor" from finding what each object inherits. An
  // unknown direction gives false, and the sender's name or else the address is shown.
  const label = Object.hasOwn(HOUSE_MAIL_DIRECTION_LABELS, direction) && HOUSE_MAIL_DIRECTION_LABELS[direction];
  const sender = label || from.name || from.address;
  return (
    <li className={styles.letter}>
      <header>
        <b className={direction === "unverified_house" ? styles.unverified : undefined}>{sender}</b>
        {from.address && from.address !== sender ? <span>{from.address}</span> : null}
        <time dateTime={ts}>{formatIsoMinute(ts)}</time>
      </header>
      <MailBody title={`Letter from ${from.name || from.address}`} html={bodyHtml} text={body} />
      {attachments.length > 0 ? (
        <p className={styles.about}>
          ATTACHMENTS: <bdi>{attachments.map(({ name }) => name).join(", ")}</bdi> (in your own mailbox)
        </p>
      ) : null}
    </li>
  );
}

interface ReplyProps {
  id: string;
}

/** An answer to the House. What is written stays with its correspondence until it is sent. */
function Reply({ id }: ReplyProps) {
  // The thread's id is part of the name, so each correspondence has a draft of its own.
  const [text, setText, clearText] = useKeptText(`${LETTERS.mailReply}${id}`);
  // It stays with its text: what is sent again later is still the same letter.
  const [key, setKey] = useKeptText(`zq_mail_reply_key:${id}`);
  const { run, busy, told, clear } = useAction();
  // Without words its button stays closed.
  const place = useFocusKept<HTMLDivElement>(!text);
  // A changed text is a new letter: it needs a new key, and what was told about the last attempt
  // no longer applies to it.
  const change = (next: string) => {
    setText(next);
    setKey("");
    clear();
  };
  const send = () =>
    run(async () => {
      // An unchanged text that failed or is pending still has its key, which is used again.
      const sentAs = key || newReplyRequestKey();
      // Stored before the request, so that the key is still there if the request fails or the
      // member leaves meanwhile.
      setKey(sentAs);
      const { pending, detail, sent, copyTo } = await houseMirrorApi.reply(id, text.trim(), sentAs);
      // Comes before the clearing below: while delivery is open, text and key stay, and pressing
      // again repeats the same request.
      if (pending) return detail || "Delivery is being confirmed — don't resend.";
      // Only an explicit false is a failure; an answer without `sent` counts as delivered.
      // Throwing also skips the clearing, so the text can be sent again.
      if (sent === false) throw new Error("The reply was not sent.");
      clearText();
      // Clears the key only if it is still the one just sent; a change made during the request has
      // already replaced it.
      setKey((now) => (now === sentAs ? "" : now));
      // Needs both fields: with `copyTo` but no `sent`, nothing is said of a copy.
      const copy = sent && copyTo ? ` A copy is on its way to ${copyTo} and will appear here.` : "";
      return `Delivered to the House's mail service.${copy}`;
    }, "The reply was not sent.");
  // The tabIndex lets a script put the focus here once the emptied field has closed the button
  // that held it.
  return (
    <div ref={place} tabIndex={-1} className={styles.write}>
      <TextAreaField
        label="Your reply"
        labelHidden
        rows={4}
        placeholder="Your reply to the desk"
        value={text}
        onChange={({ target }) => change(target.value)}
      />
      <p className={styles.about}>
        Delivered to the House with a copy to your own address; the House answers you there.
      </p>
      <Outcome told={told} />
      <PortalButton primary disabled={busy || !text.trim()} onClick={send}>
        REPLY FROM ZORV QENT
      </PortalButton>
    </div>
  );
}

/** A correspondence read again, with the earlier letters that were on screen. */
function withEarlier(shown: HouseThread | undefined, thread: HouseThread): HouseThread {
  // With a, b, c on screen and c, d read again, the oldest is c at index 2: a and b go before c
  // and d.
  const [oldest] = thread.messages;
  // Gives -1 if nothing was shown, if the new reading is empty, or if the two have no letter in
  // common.
  const at = shown?.messages.findIndex(({ id }) => id === oldest?.id) ?? -1;
  // At 0 nothing earlier was on screen. At -1 there may be a gap between old and new letters, so
  // the new reading stands alone and its own `before` leads back.
  if (!shown || at < 1) return thread;
  // `before` comes from what was shown, because the joined list still begins with that oldest
  // letter.
  return { ...thread, messages: [...shown.messages.slice(0, at), ...thread.messages], before: shown.before };
}

interface HouseThreadViewProps {
  id: string;
  /**
   * Missing if the thread isn't among the rows read so far; the heading is then "Letter".
   */
  subject?: string;
  /**
   * Without it the web mail links are the only ways to answer.
   */
  replyInApp: boolean;
  onBack: () => void;
}

/** One correspondence with the House, the oldest letter first, and the ways to answer. */
export function HouseThreadView({ id, subject, replyInApp, onBack }: HouseThreadViewProps) {
  // The type is written out because the loader refers to `thread` itself, which TypeScript can't
  // infer in a circle. The loader may do so because it runs after the assignment.
  const thread: Loaded<HouseThread> = useLoaded(
    id,
    async () => withEarlier(thread.answer, await houseMirrorApi.messages(id)),
    {
      otherwise: "That thread could not be read.",
      onReturn: true,
    },
  );
  const earlier = useAction();
  const readEarlier = () =>
    earlier.run(async () => {
      const { answer } = thread;
      // Without a cursor there is nothing earlier to read.
      if (!answer?.before) return undefined;
      const page = await houseMirrorApi.messages(id, answer.before);
      // The page goes in front to keep the oldest first, and its cursor replaces the old one: b, c
      // with `before` 7 become a, b, c, and the button goes if that page has no `before`.
      thread.setAnswer({ ...answer, messages: [...page.messages, ...answer.messages], before: page.before });
      return undefined;
    }, "Earlier messages could not be read.");
  // A link that isn't a known compose address becomes undefined and its button is left out, as
  // both are until the thread is loaded.
  const ways = [
    { label: "REPLY IN GMAIL", link: safeComposeLink(thread.answer?.compose.gmail), testId: "house-mirror-gmail" },
    {
      label: "REPLY IN OUTLOOK",
      link: safeComposeLink(thread.answer?.compose.outlook),
      testId: "house-mirror-outlook",
    },
  ];

  return (
    <article className={styles.thread} data-testid="house-mirror-thread">
      <PanelHead title={subject || "Letter"} back={{ label: "Letters", onClick: onBack }} />
      <LoadedView loaded={thread} loadingText="Opening the letters…">
        {({ messages, before }) => (
          <>
            {before ? (
              <WordButton disabled={earlier.busy} onClick={readEarlier}>
                EARLIER MESSAGES
              </WordButton>
            ) : null}
            <Outcome told={earlier.told} />
            <ol className={styles.letters}>
              {messages.map((letter) => (
                <Letter key={letter.id} letter={letter} />
              ))}
            </ol>
            <section aria-label="Reply" className={styles.reply}>
              <h3>REPLY</h3>
              {replyInApp ? <Reply id={id} /> : null}
              <div className={styles.ways}>
                {ways.map(({ label, link, testId }) =>
                  link ? (
                    <ExternalLink key={label} href={link} data-testid={testId}>
                      {label}
                    </ExternalLink>
                  ) : null,
                )}
              </div>
            </section>
          </>
        )}
      </LoadedView>
    </article>
  );
}
