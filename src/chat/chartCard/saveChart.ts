import { replyFailureText } from "../../session/replyFailure";
import { firstText, readReply } from "../../session/replyFields";
import { corpAuthHeaders, jsonPost } from "../../session/requestHeaders";
import type { ChartSpec } from "../../ui/charts/chartSpec";
import { chartCsv, chartFileSlug } from "./chartFiles";

/** Files a chart's picture and then its figures into the vault. Answers the names they got there. */
export async function saveChart(apiBase: string, token: string, spec: ChartSpec, picture: string): Promise<string[]> {
  const name = chartFileSlug(spec.title);

  async function save(format: string, content: string): Promise<string> {
    const source = { surface: "chat", kind: "chat_chart" };
    const file = { name, title: spec.title || "Chart", format, content, source };
    const answer = await fetch(`${apiBase}/workspace/save`, jsonPost(file, corpAuthHeaders(token)));
    const reply = await readReply(answer);
    if (!answer.ok) throw new Error(replyFailureText(reply, `HTTP ${answer.status}`));
    return firstText(reply, "name") || `${name}.${format}`;
  }

  return [await save("png", picture), await save("csv", chartCsv(spec))];
}
