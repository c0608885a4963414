/*
 * Shows one invitation in the shell that other property dossiers use. The invitation is loaded by
 * id, its released media are fetched from the ids it carries, and both are merged into the plain
 * property object that the shell reads. What is particular to an invitation, such as its status,
 * shortlist button, released terms, answer and history, goes into the shell's slots. Saving and
 * answering both end in a reload, so the screen follows what the desk has recorded rather than a
 * local guess. A document opened from the shell or from the released material appears in one
 * viewer on top.
 */
import { useMemo, useState } from "react";
import { PropertyDossierShell } from "../../listings/sharedDossier/PropertyDossierShell";
import { useAction } from "../../session/actions/useAction";
import { useLoaded } from "../../session/loading/useLoaded";
import { LazyPart } from "../../ui/lazy/LazyPart";
import { lazyView } from "../../ui/lazy/lazyView";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { OrnamentDivider } from "../../ui/primitives/OrnamentDivider";
import { PanelSection } from "../../ui/primitives/PanelSection";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import { RecordLine, RecordLines } from "../../ui/records/RecordLines";
import { StateChip } from "../../ui/records/StateChip";
import { MediaGallery } from "../../vault/media/MediaGallery";
import { mediaRole } from "../../vault/media/mediaSources";
import { docApi } from "../../vault/sharedDocApi";
import { formatRecordDate } from "../records/recordFormats";
import { type InvitationPane, InvitationResponse } from "./InvitationResponse";
import {
  INVITATION_DISCLAIMER,
  INVITATION_STATUS_LABELS,
  invitationEventLabel,
  invitationTitle,
  type PrivateInvitation,
} from "./invitationRecords";
import { loadInvitation, saveInvitation } from "./invitationRequests";
import styles from "./invitations.module.css";
import { MatchReasons } from "./MatchReasons";
import { OpenRoomButton } from "./OpenRoomButton";
import { ReleasedTerms } from "./ReleasedTerms";
import { useReleasedMedia } from "./useReleasedMedia";

/**
 * Made once for the module: a component created during render would be a new type each time, and
 * React would mount the viewer afresh.
 */
const DocumentViewer = lazyView(async () => (await import("../../vault/documents/DocumentViewer")).DocumentViewer);

interface InvitationDossierProps {
  id: string;
  /**
   * Handed on to `InvitationResponse`, which alone makes use of it here.
   */
  initialPane?: InvitationPane;
  /**
   * Also called when the client leaves for the room, not just by the back button.
   */
  onClose: () => void;
  /** It was opened, or something was recorded for it. */
  onChanged: () => void;
}

const NOT_RETRIEVED = "The invitation could not be retrieved just now. Close and return in a moment.";
/**
 * One shared array, so that the media hook gets the same value on each render while there is no
 * invitation. An inline `[]` would be a new one every time.
 */
const NO_MEDIA: readonly string[] = [];

/**
 * May be empty-handed while the media are on their way, which is why its readers below use `?.` or
 * fall back to empty lists.
 */
type ReleasedMedia = ReturnType<typeof useReleasedMedia>;

/** The home as the dossier of any property reads it. */
function propertyOf(invitation: PrivateInvitation, media: ReleasedMedia): object {
  const { id, presentation, hero_media_node_id, preview_images } = invitation;
  // The reasons, risks and yield are taken out so that the shell doesn't receive them as facts of
  // the home; the reasons are shown in the invitation's own panel instead. `completion` goes on
  // under the name `handover`.
  const { completion, match_reasons: _reasons, key_risks: _risks, projected_yield: _yield, ...home } = presentation;
  // The released facts are spread first, so that the id, title and media set after them win over a
  // field of the same name. For the main picture the first id that isn't empty counts: without a
  // hero id, previews of ["a", "b"] give "a", and only without previews does the first released
  // picture serve.
  return {
    ...home,
    id,
    ref: id,
    title: invitationTitle(invitation),
    handover: completion,
    hero_media_node_id: hero_media_node_id || preview_images[0] || media?.pictures[0]?.id,
    vaultMedia: media?.pictures.map(({ id: node, name }) => ({ id: node, name, role: mediaRole({ name }) })) ?? [],
    documents: media?.previews.map(({ id: node, name }) => ({ id: node, name })) ?? [],
  };
}

/** One invitation: what the desk has released of the home, and the client's answer. */
export function InvitationDossier({ id, initialPane, onClose, onChanged }: InvitationDossierProps) {
  const {
    answer: invitation,
    error,
    reload,
  } = useLoaded(
    id,
    async (signal) => {
      try {
        return await loadInvitation(id, signal);
      } finally {
        // Runs after a failed load as well, so the list behind hears of the attempt either way. An
        // aborted load says nothing, as its answer is no longer wanted.
        if (!signal.aborted) onChanged();
      }
    },
    { onReturn: true },
  );
  const media = useReleasedMedia(invitation?.media ?? NO_MEDIA);
  // `propertyOf` builds a new object with each call; the memo keeps it the same until the
  // invitation or its media change. It stays null until the invitation is there.
  const property = useMemo(() => (invitation ? propertyOf(invitation, media) : null), [invitation, media]);
  const shortlist = useAction();
  // The id of the document in the viewer; empty means that the viewer is closed.
  const [viewed, setViewed] = useState("");

  // Sends the opposite of what the button shows: an invitation with `saved` true is sent as false.
  const toggleSaved = ({ saved }: PrivateInvitation) =>
    shortlist.run(async () => {
      try {
        await saveInvitation(id, !saved);
      } finally {
        // Reloads even when saving failed, since the button must show what is really recorded. As
        // the reload is awaited, the action isn't over until the new state has been asked for.
        await reload();
      }
      return undefined;
    }, "The desk could not record the shortlist just now.");

  // An error may come while an earlier answer is still held. The strip on top speaks only then; a
  // first load that fails is told by the shell, which also stops showing itself as loading once
  // there is an error.
  return (
    <>
      <ErrorStrip onRetry={() => void reload()}>{invitation && error ? NOT_RETRIEVED : ""}</ErrorStrip>
      <PropertyDossierShell
        isPrivate
        hidesRepresentation
        audience="client"
        docApi={docApi}
        backLabel="← Back to Invitations"
        onBack={onClose}
        property={property}
        loading={!invitation && !error}
        error={error && NOT_RETRIEVED}
        onRetry={() => void reload()}
        saved={invitation?.saved}
        detailHydrating={!media}
        onReadDocuments={media?.readAgain}
        onOpenDocument={setViewed}
        dataTestId="client-invitation-dossier"
        headerActionsSlot={
          invitation && (
            <>
              <StateChip plain labels={INVITATION_STATUS_LABELS} status={invitation.status} />
              {invitation.expiry ? (
                <span className={styles.aside}>Valid until {formatRecordDate(invitation.expiry)}</span>
              ) : null}
              <OpenRoomButton isNext roomId={invitation.room_id} onLeave={onClose} />
              <PortalButton
                small
                disabled={shortlist.busy}
                aria-pressed={invitation.saved}
                onClick={() => toggleSaved(invitation)}
              >
                {shortlist.busy ? "Recording…" : invitation.saved ? "Saved ✓" : "Shortlist"}
              </PortalButton>
              <ErrorStrip>{shortlist.told.error}</ErrorStrip>
            </>
          )
        }
        overviewExtraSlot={
          invitation && (
            <PanelSection label="Private Invitation · Desk Release & Response">
              <div className={styles.release}>
                <p className={styles.disclaimer}>{INVITATION_DISCLAIMER}</p>
                <ReleasedTerms presentation={invitation.presentation} />
                <ReleasedMaterial media={media} onOpen={setViewed} />
                <MatchReasons reasons={invitation.presentation.match_reasons} />
                <OrnamentDivider dim />
                <InvitationResponse invitation={invitation} initialPane={initialPane} onAnswered={reload} />
                <InvitationHistory events={invitation.events} />
              </div>
            </PanelSection>
          )
        }
      />
      {viewed ? (
        <LazyPart dialog={{ label: "Document", onClose: () => setViewed("") }}>
          <DocumentViewer
            nodeId={viewed}
            api={docApi}
            context={{ label: `Invitation · ${id}` }}
            shareable={false}
            onClose={() => setViewed("")}
          />
        </LazyPart>
      ) : null}
    </>
  );
}

function ReleasedMaterial({ media, onOpen }: { media: ReleasedMedia; onOpen: (id: string) => void }) {
  // Without media both lists are empty, and the next line leaves out the whole block, its closing
  // note included.
  const { previews = [], pictures = [] } = media ?? {};
  if (previews.length + pictures.length === 0) return null;
  // The first preview has a name of its own and the rest are numbered by position, so the second
  // one, at index 1, reads "Preview 2".
  return (
    <>
      {previews.map(({ id }, at) => (
        <PortalButton key={id} full onClick={() => onOpen(id)}>
          {at === 0 ? "Open private preview dossier" : `Preview ${at + 1}`}
        </PortalButton>
      ))}
      {pictures.length > 0 ? <MediaGallery api={docApi} minTile={120} media={pictures} onOpen={onOpen} /> : null}
      <p className={styles.note}>Prepared by the ZORV QENT private desk. Original documents are never distributed.</p>
    </>
  );
}

function InvitationHistory({ events }: Pick<PrivateInvitation, "events">) {
  // Leaves out the divider and the heading too, so that no empty "Record" section stands below the
  // answer.
  if (events.length === 0) return null;
  return (
    <>
      <OrnamentDivider dim />
      <SpacedLabel>Record</SpacedLabel>
      <RecordLines>
        {events.map(({ ts, kind }, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: events are only ever added
          <RecordLine key={at} when={formatRecordDate(ts)}>
            {invitationEventLabel(kind)}
          </RecordLine>
        ))}
      </RecordLines>
    </>
  );
}
