/*
 * Turns the state of a call into the tiles on screen and the layout they get, and hands back the
 * actions that change the view. Tiles, speaker, pin, page and stage size go through
 * computeCallLayout on each render, so the layout itself is never stored. Choices that no longer
 * fit, such as a pin on somebody who left, are put right during the render. An effect then tells
 * the room which tiles can be seen.
 */
import { useEffect, useEffectEvent, useMemo, useState } from "react";
import { LOCAL_SCREEN_ID } from "../callRecords";
import { type CallSession, isScreenInPlace, useCall } from "../session/callState";
import { type CallTile, computeCallLayout, OWN_TILE_ID } from "./computeCallLayout";
import { pipCornerAt, type StageCorner } from "./stageBox";
import { advanceStageSpeaker, type StageSpeakerState } from "./stageSpeaker";

const SPEAKER_TICK_MS = 250;

/** The member first, then the others in the order in which they came. */
export function useCallTiles(call: CallSession): readonly CallTile[] {
  const participants = useCall(call, (state) => state.participants);
  const stream = useCall(call, (state) => state.preview);
  const muted = useCall(call, (state) => state.muted);
  const camOff = useCall(call, (state) => state.camOff);
  const sharing = useCall(call, isScreenInPlace);
  const rearCam = useCall(call, (state) => state.facing) === "environment";
  const name = `${call.wish.userName || "You"} (you)`;
  // Keeps the same array until one of its inputs changes, which matters to the effect below that
  // depends on the tiles.
  return useMemo(() => {
    const own = {
      id: OWN_TILE_ID,
      name,
      stream,
      me: true,
      screen: false,
      sharing,
      muted,
      camOff,
      rearCam,
      quality: "good",
    };
    const others = [...participants].map(([id, participant]) => ({ ...participant, id, me: false, rearCam: false }));
    return [own, ...others];
  }, [participants, name, stream, muted, camOff, sharing, rearCam]);
}

/** Who has the stage by speaking. */
function useStageSpeaker(call: CallSession): string | undefined {
  const [stage, setStage] = useState<StageSpeakerState>();
  useEffect(() => {
    // Polls rather than waiting for changes, because a candidate can win the stage just by time
    // passing while the speaker stays the same.
    const timer = setInterval(() => {
      const { speaking } = call.state.get();
      setStage((now) => {
        const next = advanceStageSpeaker(now, speaking, performance.now());
        const isSame = now && next.id === now.id && next.cand === now.cand && next.candSince === now.candSince;
        // Returning the old object lets React skip the render; otherwise the view could be drawn
        // anew four times a second.
        return isSame ? now : next;
      });
    }, SPEAKER_TICK_MS);
    return () => clearInterval(timer);
  }, [call]);
  return stage?.id;
}

/** How the member looks at the call: its layout in a stage of that size, and what changes it. */
export function useCallView(call: CallSession, stage: { width: number; height: number }) {
  const tiles = useCallTiles(call);
  const speakerId = useStageSpeaker(call);
  const [view, setView] = useState<"speaker" | "gallery">("speaker");
  const [pinnedId, setPinnedId] = useState<string>();
  const [page, setPage] = useState(0);
  const [stripOpen, setStripOpen] = useState(false);
  const [pipCorner, setPipCorner] = useState<StageCorner>("br");
  const layout = computeCallLayout({ ...stage, tiles, speakerId, stripOpen, pipCorner, view, pinnedId, page });

  // Whoever has left isn't pinned any more when they come back.
  if (pinnedId && !tiles.some(({ id }) => id === pinnedId)) setPinnedId(undefined);
  // When people leave, the gallery may lose pages: on page 2 with two pages left, this goes to 1,
  // the last one counted from 0.
  if (page > layout.pages - 1 && layout.mode === "gallery") setPage(layout.pages - 1);

  const shares = tiles.filter(({ me, id, screen, sharing }) => !me && id !== LOCAL_SCREEN_ID && (screen || sharing));
  const shareIds = shares.map(({ id }) => id).join(" ");
  // Begins with the shares already there, so only a later one counts as new.
  const [seenShares, setSeenShares] = useState(shareIds);
  if (shareIds !== seenShares) {
    setSeenShares(shareIds);
    // A new share leaves the gallery so that it can be seen; a share that ends changes no view.
    if (shares.some(({ id }) => !seenShares.split(" ").includes(id))) setView("speaker");
  }

  // Only the role "hidden" leaves a tile out, so one without a rectangle still counts as visible.
  const visible = tiles.flatMap(({ id }) => (layout.rects[id]?.role === "hidden" ? [] : id)).join("\n");
  const remotes = tiles.filter(({ me, id }) => !me && id !== LOCAL_SCREEN_ID).length;
  const audioOnly = useCall(call, (state) => state.audioOnly);
  const status = useCall(call, (state) => state.status);
  // Reads the latest values without making them dependencies, and does nothing while the call has
  // no room.
  const tellRoom = useEffectEvent(() =>
    call.room?.syncRemoteQuality({
      stageId: layout.stageId,
      visibleIds: visible.split("\n"),
      remoteCount: remotes,
      audioOnly,
    }),
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: a hosted room sends what is seen, whenever that changes
  useEffect(() => tellRoom(), [tiles, visible, layout.stageId, audioOnly, status]);

  const showGallery = (gallery: boolean) => {
    setView(gallery ? "gallery" : "speaker");
    setPage(0);
  };
  return {
    tiles,
    layout,
    view,
    speakerId,
    people: tiles.filter(({ screen }) => !screen).length,
    stripOpen,
    setStripOpen,
    // Counts from the page the layout shows and stays within bounds: with two pages, one step on
    // from page 1 remains at 1.
    turnPage: (by: number) => setPage(Math.min(layout.pages - 1, Math.max(0, layout.page + by))),
    toggleView: () => showGallery(view !== "gallery"),
    dropPip: (x: number, y: number) => setPipCorner(pipCornerAt(x, y, stage.width, stage.height)),
    unpin: () => setPinnedId(undefined),
    select: (id: string) => {
      const tile = tiles.find((each) => each.id === id);
      // Comes before the pin, as a press on the tile that stands for the rest opens the gallery.
      if (layout.more?.id === id) return showGallery(true);
      // Nothing is pinned for the member's own screen, their own tile while they share, or a call
      // in which they are alone.
      if (!tile || id === LOCAL_SCREEN_ID || layout.mode === "solo" || (tile.me && tile.sharing)) return;
      // A second press on the pinned tile lets it go again.
      if (id === layout.stageId && layout.pinnedId) return setPinnedId(undefined);
      setPinnedId(id);
      setView("speaker");
    },
  };
}

export type CallView = ReturnType<typeof useCallView>;
