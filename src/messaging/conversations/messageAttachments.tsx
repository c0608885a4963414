import { useRef } from "react";
import { useLoaded } from "../../session/loading/useLoaded";
import { fetchFromHouse } from "../../session/requests/askHouse";
import { saveFile } from "../../ui/files/saveFile";
import { useBlobAddress } from "../../ui/files/useBlobAddress";
import { useNearView } from "../../ui/lazy/useNearView";
import styles from "./messageAttachments.module.css";
import { conversationPath } from "./messagingRequests";

const attachmentPath = (cid: string, mid: string) => conversationPath(cid, "attachments", mid);

/** A message's file as an address in this page, "" until it is there; null asks for none. */
export function useMessageFile(file: { cid: string; mid: string } | null): { address: string; error: string } {
  const path = file && attachmentPath(file.cid, file.mid);
  const { answer, error } = useLoaded(path, async (signal) => (await fetchFromHouse(path ?? "", { signal })).blob());
  return { address: useBlobAddress(answer), error };
}

interface AuthedImageProps {
  cid: string;
  mid: string;
  name: string;
  onClick: () => void;
}

/** A picture that was sent; it is fetched once it comes near. */
export function AuthedImage({ cid, mid, name, onClick }: AuthedImageProps) {
  const place = useRef<HTMLButtonElement>(null);
  const isNear = useNearView(place);
  const { address, error } = useMessageFile(isNear ? { cid, mid } : null);
  return (
    <button ref={place} type="button" className={styles.picture} aria-label={`Save ${name}`} onClick={onClick}>
      {address ? <img src={address} alt={name} /> : <span>{error ? name : ""}</span>}
    </button>
  );
}

/** Saves a message's file on the member's device. */
export async function downloadMessageAttachment(cid: string, mid: string, name = ""): Promise<void> {
  const reply = await fetchFromHouse(`${attachmentPath(cid, mid)}?download=1`);
  saveFile(await reply.blob(), name || "file");
}
