import { initialsOf } from "../conversations/conversationLabels";
import styles from "./InitialsAvatar.module.css";

/** Stands for somebody by their letters, with a dot while they are there. */
export function InitialsAvatar({
  name,
  size = 34,
  isOnline = false,
  address = "",
}: {
  name: string;
  size?: number;
  isOnline?: boolean;
  /** Of a picture in place of the letters. */
  address?: string;
}) {
  return (
    <span
      aria-hidden="true"
      className={styles.avatar}
      data-online={isOnline || undefined}
      style={{ width: size, height: size, fontSize: Math.round(size * 0.36) }}
    >
      {address ? <img src={address} alt={name} /> : initialsOf(name)}
    </span>
  );
}
