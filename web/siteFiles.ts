import type { PageName } from "./pageBuild";

export function siteFiles(_page: PageName, _mode: string): Record<string, () => string> {
  return {};
}
