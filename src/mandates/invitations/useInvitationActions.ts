import { useCallback, useState } from "react";
import { useAction } from "../../session/actions/useAction";
import type { PrivateInvitation } from "./invitationRecords";
import { answerInvitation, saveInvitation } from "./invitationRequests";

/** What the client does to an invitation without opening it: one thing at a time. `reload` reads the list again. */
export function useInvitationActions(reload: () => Promise<void>) {
  const { run, busy, told, clear } = useAction();
  const [actingOn, setActingOn] = useState<string | null>(null);
  const [passingId, askToPass] = useState<string | null>(null);

  const act = useCallback(
    (id: string, send: () => Promise<string>, otherwise: string) =>
      run(async () => {
        setActingOn(id);
        try {
          return await send();
        } finally {
          // Also after a refusal or a lost answer: the House knows how it stands.
          await reload();
        }
      }, otherwise),
    [run, reload],
  );
  const toggleSaved = useCallback(
    ({ id, saved }: PrivateInvitation) => {
      const send = async () => {
        await saveInvitation(id, !saved);
        return saved ? "Removed from your shortlist." : "Saved to your shortlist.";
      };
      act(id, send, "The desk could not record the shortlist just now.");
    },
    [act],
  );
  const pass = ({ id }: PrivateInvitation) => {
    const send = async () => {
      const note = await answerInvitation(id, { action: "passed" });
      askToPass(null);
      return note;
    };
    act(id, send, "The desk could not record the response just now.");
  };
  return { told, clear, runningId: busy ? actingOn : null, passingId, askToPass, toggleSaved, pass };
}
