import { sendOnce } from "../../session/actions/sendOnce";
import { askInDetail } from "../../session/requests/askInDetail";
import { raise } from "../../shell/houseEvents";
import type { SentDocument } from "../upload/sendToVault";
import { type KycDocumentFile, type KycItem, readKycFile } from "./kycRecords";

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

/** Enters a document of the vault into the member's file with the House, beside those that are `known` to be there. */
export async function registerKycDocument(
  role: string,
  filed: SentDocument,
  entry: KycEntry,
  known: readonly KycItem[] | undefined,
): Promise<void> {
  const body = {
    doc_kind: entry.kind,
    node_id: filed.id,
    label: filed.name,
    document_number: entry.number.trim() || null,
    issued_date: entry.issued || null,
    expiry_date: entry.expires || null,
  };
  const request = { body, mayBeEmpty: true, otherwise: () => "The document was not registered." };
  await sendOnce<unknown, readonly KycItem[] | undefined>(`kyc ${role}`, body, {
    before: known,
    send: () => askInDetail(pathOf(role), request),
    arrived: async (before) => {
      if (!before) throw new Error("The document may have reached the House. Look at your file, or send it again.");
      const { items } = await fetchKycDocuments(role);
      const isNew = ({ id }: KycItem) => !before.some((each) => each.id === id);
      return items.find((item) => isNew(item) && item.doc_kind === entry.kind);
    },
  });
  raise("zq:kyc-changed");
}
