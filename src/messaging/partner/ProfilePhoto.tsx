import { useLoaded } from "../../session/loading/useLoaded";
import { unlessTaken } from "../../session/requests/askHouse";
import { asRecord, asText } from "../../session/requests/replyFields";
import { FileButton } from "../../ui/fields/FileButton";
import { useSingleAction } from "../../ui/timing/useSingleAction";
import { readAsDataUrl } from "../../vault/filing/pickedFiles";
import { messagingFetch, readProfile } from "../conversations/messagingRequests";
import { failureWords } from "../sending/sendMessage";
import { ProfileAvatar } from "./ProfileAvatar";
import styles from "./partner.module.css";

const LARGEST_PHOTO = 5 * 1024 * 1024;

/** The member's own photo, as the people they write to see it; another one is chosen here. */
export function ProfilePhoto({ tell }: { tell: (note: string) => void }) {
  const { answer: profile, setAnswer } = useLoaded("own", readProfile);
  const [runOnce, busy] = useSingleAction();
  const save = async (file: File) => {
    if (!file.type.startsWith("image/")) return tell("Choose an image file (JPG or PNG) for your photo.");
    if (file.size > LARGEST_PHOTO) return tell("That image is larger than 5 MB — choose a smaller one.");
    try {
      const body = { image: await readAsDataUrl(file) };
      const { avatar_url } = asRecord(
        await messagingFetch("/messaging/profile/avatar", { body, confirms: ({ avatar_url }) => avatar_url }),
      );
      setAnswer({ ...profile, avatar_url });
      tell("Your profile photo is updated.");
    } catch (failure) {
      const words = failureWords(failure);
      tell(unlessTaken(failure, `Your photo was not saved${words && ` — ${words}`}.`));
    }
  };
  return (
    <FileButton
      busy={busy}
      accept="image/*"
      aria-label="Set your profile photo"
      title="Your profile photo — shown to the people you message"
      data-testid="profile-photo"
      className={styles.photo}
      onFile={(file) => void runOnce(() => save(file))}
    >
      <ProfileAvatar name={asText(profile?.name)} photo={asText(profile?.avatar_url)} size={22} />
    </FileButton>
  );
}
