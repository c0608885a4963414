import { feedMark } from "../marketEvents";
import styles from "./market.module.css";

/** A feed's sign. Some are small letters in our fonts. */
export const FeedMark = ({ feed }: { feed: string }) => (
  <span aria-hidden="true" data-feed={feed} className={styles.mark}>
    {feedMark(feed)}
  </span>
);
