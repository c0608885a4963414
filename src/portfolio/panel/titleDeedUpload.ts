import { useState } from "react";
import { inspectTitleDeed } from "../../mandates/disposal/disposalIntake";
import { clientDisposals } from "../../mandates/records/clientLists";
import { papersOf } from "../../mandates/sales/salesOnRecord";
import type { Told } from "../../session/actions/useAction";
import { ownVisibility } from "../../session/firmPrivacy";
import { HouseRefusal } from "../../session/requests/askHouse";
import { askInDetail } from "../../session/requests/askInDetail";
import { failureText } from "../../session/requests/replyFailure";
import { asRecord, firstId } from "../../session/requests/replyFields";
import { holdPage } from "../../shell/leaveReasons";
import { sendToVault } from "../../vault/upload/sendToVault";

/** Files a title deed and hands it to the Desk for a home that is being sold. */
async function uploadTitleDeed(clientId: string, disposalId: string, file: File): Promise<void> {
  const { id: deed } = await sendToVault(file, {
    visibility: await ownVisibility(),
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
  const update = () =>
    askInDetail(`/client/disposals/${encodeURIComponent(disposalId)}`, {
      method: "PATCH",
      body: {
        deed_node_id: deed,
        doc_node_ids: [...new Set([...papers, deed])],
        ...(Object.keys(facts).length > 0 && { extracted_deed_fields: facts }),
      },
      otherwise: () => "The disposal record could not be updated with the uploaded title deed.",
      confirms: ({ id }) => id,
    });
  const updated = asRecord(
    await update().catch(async (failure: unknown) => {
      if (!(failure instanceof HouseRefusal && failure.isUnanswered)) throw failure;
      // Perhaps only its answer was lost.
      const now = await clientDisposals.read(clientId).catch(() => []);
      const arrived = now.find((row) => firstId(row, "id") === disposalId && firstId(row, "deed_node_id") === deed);
      if (!arrived) throw failure;
      return arrived;
    }),
  );
  clientDisposals.change(clientId, (now) =>
    now.map((row) => (firstId(row, "id") === disposalId ? { ...row, ...updated } : row)),
  );
  await clientDisposals.refresh(clientId);
}

/** Deeds that the client sends for their sales, one at a time for each. What became of it is told with its sale. */
export function useDeedUploads(clientId: string) {
  const [uploading, setUploading] = useState<ReadonlySet<string>>(new Set());
  const [told, setTold] = useState<Readonly<Record<string, Told>>>({});
  const upload = async (disposalId: string, file: File) => {
    const tell = (done: string, error = "") => setTold((now) => ({ ...now, [disposalId]: { done, error } }));
    setUploading((now) => new Set(now).add(disposalId));
    tell("");
    try {
      await uploadTitleDeed(clientId, disposalId, file).finally(holdPage("A title deed is on its way to the Desk"));
      tell("Title deed uploaded and sent to the House Desk for verification.");
    } catch (failure) {
      tell("", failureText(failure, "The title deed document could not be uploaded right now."));
    } finally {
      setUploading((now) => new Set([...now].filter((id) => id !== disposalId)));
    }
  };
  return { uploading, told, upload };
}

export type DeedUploads = ReturnType<typeof useDeedUploads>;
