// biome-ignore-all lint/suspicious/noArrayIndexKey: a text grows at its end only, so a piece's place is its key
import { memo } from "react";
import { ExternalLink } from "../../ui/primitives/ExternalLink";
import { tokenizeChatLinks } from "./chatLinks";

/** Longer than any word or address. */
const LONGEST_WORD = 1_000;

/** Pasted data can be one word without end, whose letters "zq-endless" leaves as they are. */
const hasEndlessWord = (text: string) =>
  text.length > LONGEST_WORD && text.split(/\s+/).some((word) => word.length > LONGEST_WORD);

/** A text whose https addresses and bracketed links are live. */
export const LinkifiedText = memo(function LinkifiedText({ text }: { text: string }) {
  return tokenizeChatLinks(text).map((token, place) =>
    token.kind === "link" ? (
      <ExternalLink key={place} href={token.href}>
        {token.text}
      </ExternalLink>
    ) : (
      // An element of its own, by which `scrollChatToText` finds it.
      <span key={place} className={hasEndlessWord(token.text) ? "zq-endless" : undefined}>
        {token.text}
      </span>
    ),
  );
});
