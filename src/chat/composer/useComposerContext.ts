import { useState } from "react";
import { resolveComposerToken, type TokenGetter } from "./composerToken";
import { searchContext } from "./contextSearch";
import { type AtMenu, useAtMenu } from "./useAtMenu";
import { type ContextChips, type UploadVisibility, useContextChips } from "./useContextChips";

interface ComposerContextOptions {
  /** The key of the text that is being written; the chips are kept with it. */
  draft: string;
  apiBase?: string;
  getToken?: TokenGetter;
  token?: string;
  /** The kinds of record that the "@" search asks for, with commas between them. */
  kinds?: string;
  seenBy?: UploadVisibility;
}

export interface ComposerContext extends ContextChips, AtMenu {
  /** The host shows the vault picker. */
  vaultOpen: boolean;
  setVaultOpen: (open: boolean) => void;
}

/** Holds what a composer attaches to the next message: uploads, vault documents, and records named with "@". */
export function useComposerContext({
  draft,
  apiBase = "",
  getToken,
  token = "",
  kinds = "vault,project,property,client,note",
  seenBy,
}: ComposerContextOptions): ComposerContext {
  const readToken = () => resolveComposerToken(getToken, token);
  const chips = useContextChips(draft, apiBase, readToken, seenBy);
  const atMenu = useAtMenu({
    search: (query, filter, signal) => searchContext({ apiBase, token: readToken(), kinds, query, filter, signal }),
    attach: (item) => chips.attachContextItem(item, "mention"),
  });
  const [vaultOpen, setVaultOpen] = useState(false);
  return { ...chips, ...atMenu, vaultOpen, setVaultOpen };
}
