import { useState } from "react";
import { inspectTitleDeed } from "../../mandates/disposal/disposalIntake";
import { clientDisposals } from "../../mandates/records/clientLists";
import { papersOf } from "../../mandates/records/recordedMandates";
import { askInDetail } from "../../session/askInDetail";
import { failureText } from "../../session/replyFailure";
import { asRecord, firstId } from "../../session/replyFields";
import type { Told } from "../../session/useAction";
import { useSingleAction } from "../../ui/useSingleAction";
import { sendToVault } from "../../vault/upload/sendToVault";

/** Files a title deed and hands it to the Desk for a home that is being sold. */
async function uploadTitleDeed(clientId: string, disposalId: string, file: File): Promise<void> {
  const { id: deed } = await sendToVault(file, {
    otherwise: () => "The title deed document could not be uploaded.",
    unconfirmed: "The uploaded document was not confirmed in your Vault.",
  });
  // What the House can't read from it, the Desk will.
  const read = await inspectTitleDeed(deed).catch(() => undefined);
  const facts = read?.extracted_fields ?? {};
  // The papers as they are now: more may have joined them since the press.
  const rows = await clientDisposals.read(clientId).catch(() => clientDisposals.known(clientId).answer ?? []);
  const sale = rows.find((row) => firstId(row, "id") === disposalId) ?? {};
  const papers = papersOf({ doc_node_ids: sale.doc_node_ids });
  const updated = asRecord(
    await askInDetail(`/client/disposals/${encodeURIComponent(disposalId)}`, {
      method: "PATCH",
      body: {
        deed_node_id: deed,
        doc_node_ids: [...new Set([...papers, deed])],
        ...(Object.keys(facts).length > 0 && { extracted_deed_fields: facts }),
      },
      otherwise: () => "The disposal record could not be updated with the uploaded title deed.",
    }),
  );
  if (firstId(updated, "id")) {
    clientDisposals.change(clientId, (now) =>
      now.map((row) => (firstId(row, "id") === disposalId ? { ...row, ...updated } : row)),
    );
  }
  await clientDisposals.refresh(clientId);
}

/** Deeds that the client sends for their sales, one at a time. What became of each is told with its sale. */
export function useDeedUploads(clientId: string) {
  const [runOnce] = useSingleAction();
  const [uploading, setUploading] = useState("");
  const [told, setTold] = useState<Readonly<Record<string, Told>>>({});
  const upload = (disposalId: string, file: File) =>
    runOnce(async () => {
      const tell = (done: string, error = "") => setTold((now) => ({ ...now, [disposalId]: { done, error } }));
      setUploading(disposalId);
      tell("");
      try {
        await uploadTitleDeed(clientId, disposalId, file);
        tell("Title deed uploaded and sent to the House Desk for verification.");
      } catch (failure) {
        tell("", failureText(failure, "The title deed document could not be uploaded right now."));
      } finally {
        setUploading("");
      }
    });
  return { uploading, told, upload };
}

export type DeedUploads = ReturnType<typeof useDeedUploads>;
