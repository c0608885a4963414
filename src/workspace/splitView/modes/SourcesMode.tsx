/*
 * Gathers the ways to open something in the panel: a document found by search, a shared file,
 * places on a map, or a web address. The document search keeps what is typed in the panel's state
 * and what was last asked in its own, and only the latter loads. Opening a document or an address
 * is a move to another mode, while the place search goes through the same hook as the map. This
 * view may stay mounted while hidden, so its local state waits for the way back.
 */
import { type Ref, useState } from "react";
import { useLoaded } from "../../../session/loading/useLoaded";
import { useIntoView } from "../../../ui/focus/useIntoView";
import { PanelHead } from "../../../ui/panels/PanelHead";
import { ErrorStrip } from "../../../ui/primitives/ErrorStrip";
import { SignGlyph } from "../../../ui/primitives/SignGlyph";
import { SpacedLabel } from "../../../ui/primitives/SpacedLabel";
import { SignButton, WordButton } from "../../../ui/primitives/WordButton";
import { ShareDialog } from "../../../vault/sharing/ShareDialog";
import { SharedWithMe } from "../../../vault/sharing/SharedWithMe";
import "../../../vault/vaultNews";
import { searchDocuments } from "./documentSearch";
import styles from "./modes.module.css";
import type { PanelModeProps } from "./PanelBody";
import { SearchBox } from "./SearchBox";
import { usePlaceSearch } from "./usePlaceSearch";

const LONGEST_TITLE = 80;
/**
 * As many rows as the list shows, and the count at which it becomes worth asking whether there are
 * more.
 */
const MOST_HITS = 25;

interface SourcesModeProps extends PanelModeProps {
  pane: Ref<HTMLDivElement>;
}

/** Where the panel begins: the member's documents, places and web pages. */
export function SourcesMode({ state, moves, pane }: SourcesModeProps) {
  const { q, folder, pq, past, placesNote } = state;
  // The search last sent, with the folder and history it was sent under. Typing changes q alone
  // and so starts nothing.
  const [asked, setAsked] = useState({ q, folder, past, times: 0 });
  const [sharing, setSharing] = useState<{ id: string; title: string } | null>(null);
  const [address, setAddress] = useState("");
  const [addressNote, setAddressNote] = useState("");
  // The note appears below the last box, where it could lie out of sight.
  const addressTold = useIntoView<HTMLDivElement>(addressNote !== "");
  const places = usePlaceSearch({ state, moves });
  // Also called while rendering, when folder or past differ from those asked with. It must store
  // both as they now are: the next render then finds them equal and stops, where leaving one out
  // would search without end.
  const search = () => setAsked({ q, folder, past, times: asked.times + 1 });
  // Another folder, a search that was asked for from elsewhere, and the way back to one begin at once.
  if (asked.folder !== folder || asked.past !== past) search();
  // The count lets the same words be asked again in the same folder: "1  lease" and "2  lease" are
  // different keys.
  const question = `${asked.times} ${asked.folder?.id ?? ""} ${asked.q}`;
  const found = useLoaded(question, (signal) => searchDocuments(asked.q, asked.folder?.id, signal), {
    keepsLast: true,
    events: ["zq:vault-filed"],
  });
  // Empty while there is no answer yet; the note for no matches therefore looks at the answer
  // itself.
  const hits = found.answer ?? [];
  // Blank words count as no search, so the list is then the newest documents.
  const isSearch = asked.q.trim() !== "";
  // The House may end its answer there: whether it has more, it tells when it is asked for one more.
  const longer = useLoaded(!isSearch && hits.length === MOST_HITS ? question : null, (signal) =>
    searchDocuments("", asked.folder?.id, signal, MOST_HITS + 1),
  );
  // With 25 hits, a second answer of 26 shows the note about older ones and one of 25 doesn't.
  // Fewer than 25 hits never send the second request, and a search by words never shows the note.
  const hasOlder = !isSearch && Math.max(hits.length, longer.answer?.length ?? 0) > MOST_HITS;

  return (
    <div ref={pane} className={styles.mode}>
      <PanelHead title="Sources" />
      <section className={styles.source}>
        <SpacedLabel>OPEN A VAULT DOCUMENT</SpacedLabel>
        {folder ? (
          <p className={styles.folder}>
            <SignGlyph sign="folder" /> {folder.name}
            <SignButton sign="close" label="All folders" size={10} onClick={() => moves.set({ folder: null, q: "" })} />
          </p>
        ) : null}
        <SearchBox
          label="Search your documents"
          value={q}
          busy={found.loading}
          action="SEARCH"
          onChange={(text) => moves.set({ q: text })}
          onSearch={search}
        />
        <ErrorStrip>{found.error}</ErrorStrip>
        {found.answer?.length === 0 && !found.loading ? (
          <p className={styles.note}>
            {asked.folder ? "No files in this folder matched." : "Nothing matched — try another term."}
          </p>
        ) : null}
        <ul className={styles.hits}>
          {hits.slice(0, MOST_HITS).map(({ id, title, kind, isShared }) => (
            <li key={id}>
              <button type="button" className={styles.hit} onClick={() => moves.go({ mode: "doc", docId: id })}>
                <span>{(title || id).slice(0, LONGEST_TITLE)}</span>
                <small>{kind.replaceAll("_", " ")}</small>
              </button>
              {isShared ? null : <WordButton onClick={() => setSharing({ id, title })}>SHARE</WordButton>}
            </li>
          ))}
        </ul>
        {hasOlder ? (
          <p className={styles.note}>These are the newest {MOST_HITS}. A search finds the older ones.</p>
        ) : null}
      </section>
      <section className={styles.source}>
        <SpacedLabel>SHARED FILES</SpacedLabel>
        <SharedWithMe compact onOpen={(docId) => moves.go({ mode: "doc", docId })} />
      </section>
      <section className={styles.source}>
        <SpacedLabel>MAPS & PLACES</SpacedLabel>
        <SearchBox
          label="e.g. hospitals within 10 km of Dubai Marina"
          value={pq}
          busy={places.busy}
          action="MAP"
          onChange={(text) => moves.set({ pq: text })}
          onSearch={() => void places.byWords()}
        />
        <ErrorStrip>{placesNote}</ErrorStrip>
      </section>
      <section className={styles.source}>
        <SpacedLabel>OPEN A WEB PAGE</SpacedLabel>
        <SearchBox
          label="https://…"
          value={address}
          action="OPEN"
          onChange={setAddress}
          onSearch={() => {
            // Spaces around a pasted address would fail the test that it begins with http.
            const url = address.trim();
            const isWhole = /^https?:\/\/[^\s/]/i.test(url) && URL.canParse(url);
            // An empty box clears the note and opens nothing.
            setAddressNote(isWhole || !url ? "" : "This isn't a full web address. One begins with https://");
            if (isWhole) moves.go({ mode: "url", url });
          }}
        />
        {addressNote ? (
          <div ref={addressTold} className={styles.below}>
            <ErrorStrip>{addressNote}</ErrorStrip>
          </div>
        ) : null}
      </section>
      {sharing ? <ShareDialog nodeId={sharing.id} name={sharing.title} onClose={() => setSharing(null)} /> : null}
    </div>
  );
}
