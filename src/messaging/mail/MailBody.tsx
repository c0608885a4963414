import { HtmlFrame } from "../../ui/files/HtmlFrame";
import { classNames } from "../../ui/styles/classNames";
import { endlessWord } from "../../ui/styles/endlessWord";
import styles from "./mail.module.css";

interface MailBodyProps {
  /** What the letter is, for assistive technology. */
  title: string;
  html?: string;
  text: string;
}

/** A letter's words. What others wrote as HTML stays in a frame, from which it can neither run nor cover anything. */
export function MailBody({ title, html, text }: MailBodyProps) {
  return html ? (
    <HtmlFrame fits links onPaper title={title} content={html} className={styles.page} />
  ) : (
    <p className={classNames(styles.text, endlessWord(text))}>{text}</p>
  );
}
