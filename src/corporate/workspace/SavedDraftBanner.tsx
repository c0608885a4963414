import { useState } from "react";
import { tabStorage } from "../../shell/browserStorage";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { SignButton, WordButton } from "../../ui/primitives/WordButton";
import { discardBlueprintDraft, dismissBlueprint, resumeBlueprint } from "../drafts/projectActions";
import type { ProjectDesk } from "../drafts/projectDesk";
import { useProject } from "../drafts/useProjectDesk";
import styles from "./BuildTab.module.css";

/** Stands for a draft without an id. */
const LATEST = "latest";

const DISMISSED_FOR_GOOD = "zq.dismissed.corpWsResume";

interface SavedDraftBannerProps {
  desk: ProjectDesk;
  /** What is dismissed here stays away for as long as the tab lives, whatever becomes of other drafts. */
  isForGood?: boolean;
}

/** Offers the draft that the member has left, until they don't want to be reminded of it. */
export function SavedDraftBanner({ desk, isForGood = false }: SavedDraftBannerProps) {
  const saved = useProject(desk, ({ blueprint, savedDraft }) => (blueprint ? null : savedDraft));
  const dismissedKey = useProject(desk, (record) => record.dismissedKey);
  const [goneKeys, setGoneKeys] = useState(() => (isForGood && tabStorage.read(DISMISSED_FOR_GOOD)) || "");
  const isDiscarding = useProject(desk, ({ discardingId }) => discardingId !== null);
  /** The draft that is asked about: the one offered after it begins with its own question. */
  const [asked, setAsked] = useState("");
  const key = saved?.id ?? LATEST;
  const isAsking = asked === key;
  const first = useFocusKept<HTMLButtonElement>(isAsking);
  if (!saved || dismissedKey === key || goneKeys.split(" ").includes(key)) return null;
  const close = (act: () => void) => () => {
    setAsked("");
    act();
  };
  const dismiss = () => {
    dismissBlueprint(desk, key);
    if (!isForGood) return;
    const keys = `${goneKeys} ${key}`.trim();
    tabStorage.write(DISMISSED_FOR_GOOD, keys);
    setGoneKeys(keys);
  };
  return (
    <section aria-label="Saved corporate project draft" className={styles.line}>
      <span className={styles.caption}>SAVED DRAFT</span>
      <span className={styles.title}>{saved.blueprint.title || "Saved Project Blueprint"}</span>
      <span className={styles.acts}>
        <WordButton onClick={close(() => resumeBlueprint(desk))}>RESUME DRAFT</WordButton>
        {isAsking ? (
          <>
            <WordButton
              disabled={isDiscarding}
              // The reason stands in the workspace's own line.
              onClick={() =>
                void discardBlueprintDraft(desk, saved.id ?? undefined).then(
                  () => setAsked(""),
                  () => {},
                )
              }
            >
              {isDiscarding ? "DISCARDING…" : "CONFIRM DISCARD"}
            </WordButton>
            <WordButton ref={first} quiet disabled={isDiscarding} onClick={() => setAsked("")}>
              CANCEL
            </WordButton>
          </>
        ) : (
          <WordButton ref={first} quiet onClick={() => setAsked(key)}>
            DISCARD DRAFT
          </WordButton>
        )}
        <SignButton sign="close" size={10} label="Dismiss saved draft banner" onClick={close(dismiss)} />
      </span>
    </section>
  );
}
