// biome-ignore-all lint/suspicious/noArrayIndexKey: a line that was said doesn't change
import type { ReactNode } from "react";
import { ExternalLink } from "../../../ui/primitives/ExternalLink";
import { endlessWord } from "../../../ui/styles/endlessWord";

const ADDRESS = /(https?:\/\/[^\s<>"']+)/;

/** A line of a call's chat or transcript, with its addresses as links. */
export const linkifyChatText = (text: string): ReactNode[] =>
  text.split(ADDRESS).map((piece, at) =>
    at % 2 === 1 ? (
      <ExternalLink key={at} href={piece} className={endlessWord(piece)} style={{ overflowWrap: "anywhere" }}>
        {piece}
      </ExternalLink>
    ) : (
      <span key={at} className={endlessWord(piece)}>
        {piece}
      </span>
    ),
  );
