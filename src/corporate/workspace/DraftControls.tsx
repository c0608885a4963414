/*
 * Lets the member switch between drafts, begin a new project and save the present one. It reads
 * the project from the desk that it is given and hands each choice back to that desk, so it keeps
 * no copy of the blueprint. Its own state is only the id last saved, shown for a moment as
 * confirmation.
 */
import { useEffect, useState } from "react";
import { useHouseRecords } from "../../session/loading/houseRecords";
import { asText, firstId } from "../../session/requests/replyFields";
import { SelectField } from "../../ui/fields/Field";
import { WordButton } from "../../ui/primitives/WordButton";
import { useSingleAction } from "../../ui/timing/useSingleAction";
import { corporateBooks, OWN_OFFICE } from "../books/corporateBooks";
import { activeBlueprint } from "../drafts/blueprintStore";
import { openCorporateDraft, saveCorporateDraft, startNewCorporateProject } from "../drafts/projectChoices";
import type { ProjectDesk } from "../drafts/projectDesk";
import { projectDrafts } from "../drafts/projectLists";
import { useProject } from "../drafts/useProjectDesk";
import styles from "./BuildTab.module.css";

const SHOWN_MS = 2500;

/** Which project is worked on: another one, a new one, and a save by hand. */
export function DraftControls({ desk }: { desk: ProjectDesk }) {
  const draftId = useProject(desk, (record) => record.draftId);
  // Labels the select's empty option, which is the chosen one while `draftId` is not among the
  // drafts listed.
  const title = useProject(desk, ({ blueprint }) => blueprint?.title);
  const canSave = useProject(desk, (record) => activeBlueprint(record) !== null);
  const listed = useHouseRecords(projectDrafts, OWN_OFFICE).answer ?? [];
  const { answer: mandates = [] } = useHouseRecords(corporateBooks.mandates, OWN_OFFICE);
  const [savedId, setSavedId] = useState("");
  const [save, saving] = useSingleAction();
  useEffect(() => {
    // The cleanup below stops the old timer when another id is saved, so that the newer line keeps
    // its full 2500 ms.
    if (!savedId) return;
    const timer = setTimeout(() => setSavedId(""), SHOWN_MS);
    return () => clearTimeout(timer);
  }, [savedId]);

  // The mandates stand in only while no drafts are listed, be it that there are none or that they
  // aren't read yet. With one draft listed, they are not looked at.
  const drafts = listed.length > 0 ? listed : mandates.filter(({ status }) => status === "draft");
  // A draft without an id can't be opened and is left out. One with the id CP-7 and no title reads
  // “Untitled Mandate · CP-7”.
  const options = drafts.flatMap((draft) => {
    const id = firstId(draft, "id");
    return id ? { value: id, label: `${asText(draft.title) || "Untitled Mandate"} · ${id}` } : [];
  });
  return (
    <div className={styles.controls}>
      <span className={styles.caption}>ACTIVE DRAFT</span>
      <SelectField
        label="Switch corporate project draft"
        labelHidden
        className={styles.switch}
        value={options.some(({ value }) => value === draftId) ? (draftId ?? "") : ""}
        options={[{ value: "", label: title || "Select or start a project…" }, ...options]}
        onChange={({ target }) => void openCorporateDraft(desk, target.value)}
      />
      <WordButton onClick={() => void startNewCorporateProject(desk)}>+ NEW PROJECT</WordButton>
      {canSave ? (
        <WordButton
          disabled={saving}
          onClick={() => void save(async () => setSavedId((await saveCorporateDraft(desk)) ?? ""))}
        >
          SAVE DRAFT
        </WordButton>
      ) : null}
      <span role="status" className={styles.saved}>
        {savedId ? `Draft ${savedId} saved.` : null}
      </span>
    </div>
  );
}
