import { useLoaded } from "../../session/loading/useLoaded";
import { docApi } from "../../vault/sharedDocApi";
import type { PaperFacts } from "./holdingDossier";

/** What the Vault says of these papers. One that can't be read has no facts. */
export function usePaperFacts(papers: readonly string[]): Readonly<Record<string, PaperFacts>> {
  const { answer } = useLoaded(papers.length > 0 ? papers.join(" ") : null, async () =>
    Object.fromEntries(
      await Promise.all(papers.map(async (id) => [id, await docApi.meta(id).catch((): PaperFacts => ({}))] as const)),
    ),
  );
  return answer ?? {};
}
