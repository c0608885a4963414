/*
 * Puts a conversation with the Desk and an editable blueprint side by side, both working on one
 * amendment. Replies go in through `amendment.keep` and hand edits through `amendment.edit`; both
 * write the same kept text, which is read back here to redraw the sheet. Sending waits for
 * `amendment.propose`, then drops the amendment and the conversation, and hands over the
 * proposal's id last.
 */
import { useMemo } from "react";
import { corporateAmendmentPrompt } from "../../chat/corporatePrompts/officerPrompts";
import { useAction } from "../../session/actions/useAction";
import { useKeptText } from "../../session/keptText/useKeptText";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { ProjectPresentation } from "../blueprint/ProjectPresentation";
import { briefToldWith } from "../brief/sanitizeCorporateBrief";
import { CorporateThread } from "../conversation/CorporateThread";
import { briefAsStored } from "../workspace/books/corporateBookRecords";
import { OfficerFrame } from "./OfficerFrame";
import { placeOfAmendment, projectAmendment, readAmendment } from "./projectAmendment";
import { useOfficerTalk } from "./useOfficerTalk";

interface CorporateAmendComposerProps {
  /** What the member has submitted. */
  mandate: { id: string; title: string; blueprint: ReplyRecord | null };
  /** Names the member for the model. */
  memberLabel: string;
  /** Gets the proposal's id once the member has it. */
  onSent: (proposalId: string) => void;
  onCancel?: () => void;
}

/** Where an officer of the House changes a member's project, by hand and by asking the Desk, and proposes the changes. */
export function CorporateAmendComposer({ mandate, memberLabel, onSent, onCancel }: CorporateAmendComposerProps) {
  const { id, title, blueprint } = mandate;
  const submitted = useMemo(() => briefAsStored(blueprint), [blueprint]);
  // Made anew only for another project or blueprint. It holds no copy of the amendment: `forReply`
  // and `edit` read the kept text whenever they are called, so each starts from the newest change.
  const amendment = useMemo(() => projectAmendment(id, submitted), [id, submitted]);
  const [kept] = useKeptText(placeOfAmendment(id));
  // Kept text that doesn't parse to a record, as after a drop, leaves the blueprint as the member
  // submitted it. With neither, this is null and the send button stays disabled.
  const amended = useMemo(() => readAmendment(kept) ?? submitted, [kept, submitted]);
  const { run, busy, told, clear } = useAction();
  const talk = useOfficerTalk({
    draft: `amendment talk ${id}`,
    opening: `Amending ${title || "this project"}. Tell me what to change — the timeline, the milestone plan, the scope or the services — and I will revise the blueprint for the member to approve.`,
    activity: "AMENDING BRIEF",
    prompt: (digest, text) => corporateAmendmentPrompt(digest, briefToldWith(text, amendment.forReply()), memberLabel),
    blueprint: amendment.forReply,
    onBlueprint: amendment.keep,
    onAsk: clear,
  });

  const drop = () => {
    amendment.drop();
    talk.drop();
  };
  const send = () =>
    run(async () => {
      // Throws when a field in the blueprint needs correcting or the House refuses. Neither the
      // drop nor `onSent` is reached then, so the amendment is still there for another try.
      const proposalId = await amendment.propose();
      drop();
      onSent(proposalId);
      return undefined;
    }, "The House could not send the proposal. Please try again.");

  return (
    <OfficerFrame
      title="AMEND — PROPOSE CHANGES TO THE MEMBER"
      send={{ label: "SEND AS PROPOSED CHANGES", enabled: amended !== null, busy, onPress: send }}
      drop={drop}
      onCancel={onCancel}
      told={told}
      talk={
        <CorporateThread
          {...talk.thread}
          placeholder="Describe the change to the project… (type @ to reference context)"
        />
      }
      sheet={<ProjectPresentation brief={amended} draftId={id} submitted={id} onEdit={amendment.edit} />}
      sheetName="BLUEPRINT"
    />
  );
}
