import { useRef } from "react";
import { useLoaded } from "../../session/loading/useLoaded";
import { fetchFromHouse } from "../../session/requests/askHouse";
import { useBlobAddress } from "../../ui/files/useBlobAddress";
import { useNearView } from "../../ui/lazy/useNearView";
import { InitialsAvatar } from "../screen/InitialsAvatar";
import type { AvatarProps } from "../screen/screenSettings";

/** Stands for somebody by their photo, fetched once it comes near; by their letters until it is there. */
export function ProfileAvatar({ photo = "", ...avatar }: AvatarProps) {
  const place = useRef<HTMLSpanElement>(null);
  const isNear = useNearView(place, photo !== "");
  const { answer } = useLoaded(isNear && photo ? photo : null, async (signal) =>
    (await fetchFromHouse(photo, { signal })).blob(),
  );
  const address = useBlobAddress(answer);
  return (
    <span ref={place}>
      <InitialsAvatar {...avatar} address={address} />
    </span>
  );
}
