import { askHouse } from "../../session/requests/askHouse";
import { asNumber, asRecord } from "../../session/requests/replyFields";

function counted(value: unknown, thing: string, after = ""): string {
  const count = asNumber(value);
  return count ? `${count} ${thing}${count > 1 ? "s" : ""}${after}` : "";
}

/** One sentence about what changed since the member was last here; empty when there is nothing to say. */
export async function fetchBriefing(apiBase: string, token: string): Promise<string> {
  try {
    const reply = asRecord(await askHouse("/workspace/briefing", { apiBase, token }));
    const { last_seen, new_docs, activity, saves } = reply;
    const parts = [
      counted(new_docs, "document", " updated"),
      counted(activity, "vault action"),
      counted(saves, "saved item", " in your workspace"),
    ].filter(Boolean);
    return last_seen && parts.length > 0 ? `Since you were last here: ${parts.join(" · ")}.` : "";
  } catch {
    return "";
  }
}
