import { inGroup, type PrivateInvitation } from "./invitationRecords";

export interface InvitationSearch {
  /** "all", or a group's. */
  tab: string;
  savedOnly: boolean;
  /** "" for any, "5" for five and more. */
  beds: string;
  text: string;
}

/** The invitations that a client looks for, in the House's order. */
export function narrowInvitations(
  invitations: readonly PrivateInvitation[],
  { tab, savedOnly, beds, text }: InvitationSearch,
): PrivateInvitation[] {
  const wanted = text.trim().toLowerCase();
  return invitations.filter((invitation) => {
    const { id, saved, presentation } = invitation;
    const { project, community, unit_type, completion, beds: has } = presentation;
    return (
      (tab === "all" || inGroup(tab, invitation)) &&
      (!savedOnly || saved) &&
      (!beds || (has !== undefined && (beds === "5" ? has >= 5 : String(has) === beds))) &&
      [id, project, community, unit_type, completion].join(" ").toLowerCase().includes(wanted)
    );
  });
}
