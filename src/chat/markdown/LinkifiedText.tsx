// biome-ignore-all lint/suspicious/noArrayIndexKey: a text grows at its end only, so a piece's place is its key
import { memo } from "react";
import { ExternalLink } from "../../ui/primitives/ExternalLink";
import { endlessWord } from "../../ui/styles/endlessWord";
import { tokenizeChatLinks } from "./chatLinks";

/** A text whose https addresses and bracketed links are live. */
export const LinkifiedText = memo(function LinkifiedText({ text }: { text: string }) {
  return tokenizeChatLinks(text).map((token, place) =>
    token.kind === "link" ? (
      <ExternalLink key={place} href={token.href} className={endlessWord(token.text)}>
        {token.text}
      </ExternalLink>
    ) : (
      // An element of its own, by which `scrollChatToText` finds it.
      <span key={place} className={endlessWord(token.text)}>
        {token.text}
      </span>
    ),
  );
});
