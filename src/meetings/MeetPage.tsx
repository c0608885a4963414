import { BrandWordmark } from "../ui/primitives/BrandWordmark";
import styles from "./MeetPage.module.css";

/** Where a meeting's link leads. */
export function MeetPage() {
  return (
    <main className={styles.page}>
      <BrandWordmark size={26} sub="Meetings" />
      <p className={styles.text}>
        Meetings with the House open here soon. Your host will send you another way to join.
      </p>
    </main>
  );
}
