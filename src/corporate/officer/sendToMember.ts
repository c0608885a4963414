import { askHouse } from "../../session/requests/askHouse";
import { asRecord, firstId } from "../../session/requests/replyFields";
import { registerSessionCacheCleaner } from "../../session/sessionCaches";

/** What the House has taken down and may not have shown to its member yet, by its content. */
const written = new Map<string, string>();
registerSessionCacheCleaner(() => written.clear());

interface Sheet {
  kind: "proposals" | "quotes";
  /** Where it is written down: below the member's project. */
  path: string;
  body: object;
  /** For a reply that names nothing. */
  unconfirmed: string;
}

/**
 * Writes a proposal or a quotation down and shows it to the member; answers its id. After a failure the same one is
 * shown, and not written again: the member would have two to accept.
 */
export async function sendToMember({ kind, path, body, unconfirmed }: Sheet): Promise<string> {
  const content = `${path} ${JSON.stringify(body)}`;
  const id = written.get(content) ?? firstId(asRecord(await askHouse(path, { body })), "id");
  if (!id) throw new Error(unconfirmed);
  written.set(content, id);
  await askHouse(`/corporate/${kind}/${encodeURIComponent(id)}/send`, { body: {}, mayBeEmpty: true });
  written.delete(content);
  return id;
}
