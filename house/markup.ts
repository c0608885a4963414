/** HTML that is safe to send as it stands. */
export class Markup {
  constructor(readonly html: string) {}
}

const entities: Record<string, string> = { "&": "&amp;", "<": "&lt;", ">": "&gt;", '"': "&quot;", "'": "&#39;" };

const written = (value: unknown): string => {
  if (value instanceof Markup) return value.html;
  if (Array.isArray(value)) return value.map(written).join("");
  if (value === undefined || value === null || value === false) return "";
  return String(value).replace(/[&<>"']/g, (character) => entities[character] ?? "");
};

/** Writes HTML; whatever is put into it is escaped unless it is markup itself. */
export const html = (parts: TemplateStringsArray, ...values: unknown[]): Markup =>
  new Markup(String.raw({ raw: parts }, ...values.map(written)));
