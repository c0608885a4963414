import { useEffect, useLayoutEffect, useRef, useState, useSyncExternalStore } from "react";
import { useHouseRecords } from "../../session/loading/houseRecords";
import { firstId } from "../../session/requests/replyFields";
import { corporateBooks, OWN_OFFICE } from "../books/corporateBooks";
import { corporateGreeting } from "../conversation/corporateGreeting";
import { postCorporateLocale } from "../conversation/postCorporateLocale";
import { discardBlueprintDraft } from "../drafts/projectActions";
import { amendListedProject, openCorporateDraft } from "../drafts/projectChoices";
import type { ProjectDesk } from "../drafts/projectDesk";
import { useProjectDesk, useSavedDraft } from "../drafts/useProjectDesk";
import { CORPORATE_NO_ACCESS_TEXT } from "../noAccessText";
import { CorporateQuotes } from "../quotes/CorporateQuotes";
import { BuildTab } from "./BuildTab";
import { HouseProposals } from "./books/HouseProposals";
import { MyProjects } from "./books/MyProjects";
import { ProjectsInMotion } from "./books/ProjectsInMotion";
import styles from "./CorporateWorkspace.module.css";
import { WORKSPACE_TABS, type WorkspaceTab, WorkspaceTabs } from "./WorkspaceTabs";
import { type OwnWorkspace, openWorkspace } from "./workspaceProject";

interface CorporateWorkspaceProps {
  /** How the member is described to the model. */
  roleLabel?: string;
  role?: string;
  seat?: string;
  memberName?: string;
  /** A draft to open at the start. */
  initialDraftId?: string | null;
  /** The project of the conversation that the workspace stands beside. Without it, it has one of its own. */
  beside?: ProjectDesk | null;
  /** The tab asked for, each time that `openSeq` counts on. */
  initialTab?: string;
  openSeq?: number;
  onOpenFullWorkspace?: () => void;
  /** The lists are as high as what they hold, and don't scroll by themselves. */
  autoSizeListTabs?: boolean;
  onTabChange?: (tab: WorkspaceTab) => void;
}

/** Where a member has something built, sourced or founded, and follows what becomes of it. */
export function CorporateWorkspace({ beside, ...props }: CorporateWorkspaceProps) {
  return beside ? <BesideConversation {...props} desk={beside} /> : <WithOwnProject {...props} />;
}

type FrameProps = Omit<CorporateWorkspaceProps, "beside">;

function WithOwnProject({ role = "client", seat = "", memberName = "", initialDraftId, ...props }: FrameProps) {
  const [own] = useState(() => openWorkspace(corporateGreeting({ role, seat, memberName })));
  const desk = useProjectDesk(true, own.host);
  useEffect(() => {
    void postCorporateLocale();
    if (initialDraftId) void openCorporateDraft(desk, initialDraftId);
  }, [desk, initialDraftId]);
  return <Frame {...props} desk={desk} own={own} />;
}

function BesideConversation(props: FrameProps & { desk: ProjectDesk }) {
  useSavedDraft(props.desk);
  return <Frame {...props} />;
}

interface WorkspaceFrameProps extends FrameProps {
  desk: ProjectDesk;
  own?: OwnWorkspace;
}

function Frame({
  desk,
  own,
  roleLabel = "",
  autoSizeListTabs = false,
  initialTab,
  openSeq,
  onOpenFullWorkspace,
  onTabChange,
}: WorkspaceFrameProps) {
  const { tab: shown } = desk.host;
  const tab = useSyncExternalStore(shown.subscribe, shown.get);
  const { notAllowed } = useHouseRecords(corporateBooks.mandates, OWN_OFFICE);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each opening
  useLayoutEffect(() => {
    const asked = WORKSPACE_TABS.find((id) => id === initialTab);
    if (asked) shown.set(asked);
  }, [shown, initialTab, openSeq]);
  useEffect(() => onTabChange?.(tab), [tab, onTabChange]);
  if (notAllowed) {
    return (
      <p role="status" data-closed className={styles.closed}>
        {CORPORATE_NO_ACCESS_TEXT}
      </p>
    );
  }
  return (
    <div className={styles.workspace} data-flows={(autoSizeListTabs && tab !== "build") || undefined}>
      <WorkspaceTabs tab={tab} onSelect={shown.set} roleLabel={roleLabel}>
        {own ? <Status status={own.status} /> : null}
        {/* It stays behind the others, with what can be taken back and what is being dictated. */}
        <div className={styles.tab} hidden={tab !== "build"}>
          <BuildTab desk={desk} own={own} roleLabel={roleLabel} onOpenFullWorkspace={onOpenFullWorkspace} />
        </div>
        {tab === "mandates" ? (
          <MyProjects
            onOpen={(project) => openCorporateDraft(desk, firstId(project, "id") ?? "", project)}
            onEdit={(project, ...edit) => amendListedProject(desk, project, ...edit)}
            onDiscard={(draftId) => discardBlueprintDraft(desk, draftId)}
          />
        ) : null}
        {tab === "proposals" ? <HouseProposals /> : null}
        {tab === "quotes" ? <CorporateQuotes /> : null}
        {tab === "projects" ? <ProjectsInMotion /> : null}
      </WorkspaceTabs>
    </div>
  );
}

/** A line of its own, so that it redraws nothing else. */
function Status({ status }: Pick<OwnWorkspace, "status">) {
  const text = useSyncExternalStore(status.subscribe, status.get);
  const line = useRef<HTMLParagraphElement>(null);
  // On a phone, whoever submits is at the blueprint's far end.
  useEffect(() => {
    if (text) line.current?.scrollIntoView({ block: "nearest" });
  }, [text]);
  return (
    <p ref={line} role="status" className={styles.status}>
      {text}
    </p>
  );
}
