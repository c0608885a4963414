import { ownVisibility } from "../../session/firmPrivacy";
import { asRecord, firstText, type ReplyRecord } from "../../session/requests/replyFields";
import type { ChartSpec } from "../../ui/charts/chartSpec";
import { saveOnce } from "../../vault/documents/vaultSaving";
import { tellVaultFiled } from "../../vault/vaultNews";
import { chartCsv, chartFileSlug } from "./chartFiles";

/** Files a chart's picture and then its figures into the vault. Answers the names they got there. */
export async function saveChart(apiBase: string, token: string, spec: ChartSpec, picture: string): Promise<string[]> {
  const name = chartFileSlug(spec.title);
  const figures = chartCsv(spec);
  const visibility = await ownVisibility();

  async function save(format: string, content: string): Promise<string> {
    const source = { surface: "chat", kind: "chat_chart" };
    const file = { name, title: spec.title || "Chart", format, content, source, visibility };
    const otherwise = (status: number) => `HTTP ${status}`;
    const confirms = ({ id, name }: ReplyRecord) => id || name;
    const reply = asRecord(await saveOnce(file, { apiBase, token, otherwise, confirms }, figures));
    tellVaultFiled();
    return firstText(reply, "name") || `${name}.${format}`;
  }

  return [await save("png", picture), await save("csv", figures)];
}
