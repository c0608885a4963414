import { asNumber, readReply } from "../../session/replyFields";
import { bearerHeader } from "../../session/requestHeaders";

function counted(value: unknown, thing: string, after = ""): string {
  const count = asNumber(value);
  return count ? `${count} ${thing}${count > 1 ? "s" : ""}${after}` : "";
}

/** One sentence about what changed since the member was last here; empty when there is nothing to say. */
export async function fetchBriefing(apiBase: string, token: string): Promise<string> {
  try {
    const reply = await fetch(`${apiBase}/workspace/briefing`, { headers: bearerHeader(token) });
    if (!reply.ok) return "";
    const { last_seen, new_docs, activity, saves } = await readReply(reply);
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
