import { useRef } from "react";
import { fetchFromHouse } from "../../session/askHouse";
import { useLoaded } from "../../session/useLoaded";
import { useBlobAddress } from "../../ui/useBlobAddress";
import { useNearView } from "../../ui/useNearView";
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
