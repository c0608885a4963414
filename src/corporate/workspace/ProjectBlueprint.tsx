import { getSessionCacheKey } from "../../session/sessionStore";
import { ProjectPresentation } from "../blueprint/ProjectPresentation";
import { saveBlueprintDraft, submitBlueprint } from "../drafts/projectChoices";
import type { ProjectDesk } from "../drafts/projectDesk";
import { useProject } from "../drafts/useProjectDesk";

/** The blueprint of the project under way, with what can be done with it. */
export function ProjectBlueprint({ desk }: { desk: ProjectDesk }) {
  const brief = useProject(desk, (record) => record.blueprint);
  const draftId = useProject(desk, (record) => record.draftId);
  const submitted = useProject(desk, (record) => record.submittedId);
  const project = useProject(desk, (record) => record.project);
  return (
    <ProjectPresentation
      brief={brief}
      draftId={draftId}
      project={project}
      submitted={submitted}
      onEdit={submitted ? undefined : (edited, details) => saveBlueprintDraft(desk, edited, details)}
      onSubmit={() => {
        // Whoever closes it meanwhile has submitted it all the same.
        const seat = getSessionCacheKey();
        return submitBlueprint(desk, () => getSessionCacheKey() === seat);
      }}
    />
  );
}
