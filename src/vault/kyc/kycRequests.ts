import { sendIntoList } from "../../session/actions/sendOnce";
import { askInDetail } from "../../session/requests/askInDetail";
import { holdsAll } from "../../session/requests/sameFields";
import { raise } from "../../shell/houseEvents";
import { holdPage } from "../../shell/leaveReasons";
import type { SentDocument } from "../upload/sendToVault";
import { type KycDocumentFile, readKycFile } from "./kycRecords";

declare module "../../shell/houseEvents" {
  interface HouseEvents {
    /** The member wants to see the papers that the House keeps of them. */
    "zq:open-account-kyc": undefined;
    /** They have filed one: whoever shows how they stand reads it again. */
    "zq:kyc-changed": undefined;
  }
}

export const openAccountKyc = (): void => raise("zq:open-account-kyc");

const pathOf = (role: string) => `/${role === "investor" ? "capital" : "client"}/kyc-documents`;

export async function fetchKycDocuments(role: string, signal?: AbortSignal): Promise<KycDocumentFile> {
  return readKycFile(await askInDetail(pathOf(role), { signal, otherwise: () => "KYC status unavailable." }));
}

export interface KycEntry {
  kind: string;
  number: string;
  issued: string;
  expires: string;
}

interface KycPaper extends KycEntry {
  file: File;
  /** Puts it into the vault, unless it is there: whoever sends it again meanwhile waits for the same. */
  fileIt: () => Promise<SentDocument>;
}

/** Enters a paper into the member's file with the House. */
export async function registerKycDocument(role: string, { file, fileIt, ...entry }: KycPaper): Promise<void> {
  const body = {
    doc_kind: entry.kind,
    document_number: entry.number.trim() || null,
    issued_date: entry.issued || null,
    expiry_date: entry.expires || null,
  };
  const request = { mayBeEmpty: true, otherwise: () => "The document was not registered." };
  // Chosen anew after a reload, the same file is another document of the vault.
  const content = [entry, file.name, file.size, file.lastModified];
  const sent = sendIntoList(pathOf(role), content, {
    send: async () => {
      const { id, name } = await fileIt();
      return askInDetail(pathOf(role), { ...request, body: { ...body, node_id: id, label: name } });
    },
    read: async () => (await fetchKycDocuments(role)).items,
    isIt: (item) => {
      const { doc_kind, document_number } = body;
      return item.status !== "rejected" && holdsAll(item, { doc_kind, document_number });
    },
  });
  await sent.finally(holdPage("An identity paper is on its way from the vault to the House"));
  raise("zq:kyc-changed");
}
