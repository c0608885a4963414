/*
 * Gathers what a room's page needs and gives its actions a common way to refresh. `useDealRoom`
 * loads the room, identity papers and signature requests separately, then matches a pending
 * request to the room. Its `reload` is meant to be handed to `useRoomAction`, which ties it to
 * whatever the client does.
 */
import { useCallback, useEffect } from "react";
import { readAgainAfter } from "../../session/actions/readAgainAfter";
import { useAction } from "../../session/actions/useAction";
import { useHouseRecords } from "../../session/loading/houseRecords";
import { useLoaded } from "../../session/loading/useLoaded";
import { fetchKycDocuments } from "../../vault/kyc/kycRequests";
import { clientRooms, clientSignatures } from "../records/clientLists";
import { readSignatureRequest, type SignatureRequest } from "../signatures/signatureRequests";
import type { DealRoomRecord } from "./roomRecords";
import { loadRoom } from "./roomRequests";
import { markRoomSeen } from "./roomsSeen";

const isPending = ({ status }: SignatureRequest) => status === "pending";

/** The client's signature that a room waits for. */
const pendingIn = ({ id, terms }: DealRoomRecord, requests: readonly SignatureRequest[]) =>
  requests.find(
    (request) =>
      isPending(request) && (request.deal_ref === id || terms.some((term) => term.esign_request === request.id)),
  );

/** One transaction room with what it needs of the client's papers and signatures. */
export function useDealRoom(roomId: string, clientId: string) {
  const room = useLoaded(
    `room ${roomId}`,
    async (signal) => {
      try {
        return await loadRoom(roomId, signal);
      } catch {
        // A cancelled read must surface as the abort, not as the message below, which is for real
        // failures.
        signal.throwIfAborted();
        throw new Error("The room could not be retrieved just now. Return in a moment.");
      }
    },
    { onReturn: true },
  );
  const kyc = useLoaded("room kyc", (signal) => fetchKycDocuments("client", signal), {
    events: ["zq:kyc-changed"],
    onReturn: true,
  });
  const signatures = useHouseRecords(clientSignatures, clientId);
  // Unread signatures become an empty list, so callers must look at `signatures` to tell that from
  // none. The array is new on each render.
  const requests = (signatures.answer ?? []).map(readSignatureRequest);

  const { answer, reload: readRoom } = room;
  useEffect(() => {
    // Runs again for each new answer, so a reread room is marked with its newer `updated`.
    if (answer) markRoomSeen(answer.id, answer.updated);
  }, [answer]);

  const reload = useCallback(async () => {
    await Promise.all([readRoom(), clientSignatures.refresh(clientId)]);
    // Waits for both reads above; if either rejects, the list of rooms isn't refreshed.
    await clientRooms.refresh(clientId);
  }, [readRoom, clientId]);

  return { room, kyc, signatures, requests, pending: answer && pendingIn(answer, requests), reload };
}

/** An action in a room: whatever came of it, the room is read again. `standing` is as `useAction` takes it. */
export function useRoomAction(reload: () => Promise<void>, standing?: string) {
  const { run, ...action } = useAction(standing);
  return {
    ...action,
    // The reread is part of the function given to `run`, not a step callers must remember.
    run: (act: () => Promise<string | undefined>, otherwise: string) =>
      run(() => readAgainAfter(act, reload), otherwise),
  };
}
