import { Dialog } from "../../ui/dialogs/Dialog";
import { PortalButton } from "../../ui/primitives/PortalButton";
import type { MemberProfile } from "../sessionStore";
import styles from "./access.module.css";
import type { SeatOffer } from "./useSessionCheck";

const nameOf = (member: MemberProfile | null) => member?.name || member?.ref || "another member";

/** One person may have several seats, which only their references tell apart. */
function Seat({ member }: { member: MemberProfile | null }) {
  const ref = member?.name && member.ref;
  return (
    <>
      <strong>{nameOf(member)}</strong>
      {ref ? <span className={styles.seat}> ({ref})</span> : null}
    </>
  );
}

/** Asks whether a link, or the installed app, may sign in somebody else in the member's place. */
export function SeatOfferDialog({ offer: { present, next, answer } }: { offer: SeatOffer }) {
  const areAlike = nameOf(present) === nameOf(next);
  const buttonName = (member: MemberProfile | null) =>
    nameOf(member) + (areAlike && member?.ref ? ` (${member.ref})` : "");
  return (
    <Dialog above role="alertdialog" label="Change account?" width={420} onClose={() => answer(false)}>
      <div className={styles.form}>
        <p className={styles.text}>
          You are signed in as <Seat member={present} />. What you opened signs you in as <Seat member={next} />, and
          what you write or file next would go to that account.
        </p>
        <PortalButton primary full onClick={() => answer(false)}>
          Stay as {buttonName(present)}
        </PortalButton>
        <PortalButton full onClick={() => answer(true)}>
          Continue as {buttonName(next)}
        </PortalButton>
      </div>
    </Dialog>
  );
}
