/*
 * Builds the portal's start page as one column of sections, drawn in the order of a single table.
 * The board first works out whether this is the private office and whether a saved draft is on
 * offer, then passes its own props plus those two results to each section. A section either draws
 * from these props or, like the briefing and the vault list, loads its own data through useLoaded
 * with its own waiting and retry states. Questions, opened documents and dismissals go back up
 * through optional callbacks, so a missing handler makes a press do nothing.
 */
import { type ReactNode, useState } from "react";
import { makeCorporateDraftDismissKey } from "../../corporate/drafts/draftDismissKey";
import { HOME_DISMISSED } from "../../corporate/drafts/projectActions";
import { HouseAppointments } from "../../market/calendar/HouseAppointments";
import { MarketPulse } from "../../market/pulse/MarketPulse";
import { useLoaded } from "../../session/loading/useLoaded";
import { askHouse } from "../../session/requests/askHouse";
import { asList, asText, isRecord } from "../../session/requests/replyFields";
import { asCount, asId, record } from "../../session/requests/replyRecords";
import { tabStorage } from "../../shell/browserStorage";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { LazyPart } from "../../ui/lazy/LazyPart";
import { lazyView } from "../../ui/lazy/lazyView";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { WordButton } from "../../ui/primitives/WordButton";
import { classNames } from "../../ui/styles/classNames";
import "../../vault/vaultNews";
import { HomeBanners } from "./HomeBanners";
import { HomeHero } from "./HomeHero";
import { HomeReminders } from "./HomeReminders";
import { HomeSection } from "./HomeSection";
import styles from "./home.module.css";
import { askedWith, type HomeBoardProps, type HomeSectionProps } from "./homeBoardProps";
import { OffplanHoldings, TrackedLaunches } from "./OffplanHoldings";
import { DESK_PROMPTS, PRIVATE_OFFICE_DESKS } from "./privateOfficeDesks";

/**
 * The dynamic import keeps the card's code out of this module's static imports. The loader
 * resolves to the named export itself, not to the module object.
 */
const HomeMeetingCard = lazyView(async () => (await import("../../meetings/launch/HomeMeetingCard")).HomeMeetingCard);

/**
 * A press sends the desk's prompt through onAsk, not its visible label. The quotes button needs
 * both a handler and a draft that is not on offer, so it gives way while the draft is shown.
 */
function DeskStrip({ isPrivateOffice, draft, onAsk, onOpenQuotes }: HomeSectionProps) {
  if (!isPrivateOffice) return null;
  return (
    <HomeSection title="PRIVATE OFFICE DESKS & MANDATES · SELECT TO SCOPE IN CHAT">
      <div className={styles.desks}>
        {PRIVATE_OFFICE_DESKS.map(({ code, label, sub, prompt }) => (
          <button key={code} type="button" className={styles.desk} onClick={() => onAsk?.(prompt)}>
            <b>
              {code} · {label}
            </b>
            <span className={styles.note}>{sub}</span>
          </button>
        ))}
      </div>
      {onOpenQuotes && !draft.isShown ? (
        <WordButton onClick={onOpenQuotes}>PRIVATE OFFICE PROJECTS & QUOTES →</WordButton>
      ) : null}
    </HomeSection>
  );
}

/**
 * The opposite of DeskStrip: in the private office MarketPulse is never mounted, so none of its
 * hooks run there.
 */
const Pulse = ({ isPrivateOffice }: HomeSectionProps) => (isPrivateOffice ? null : <MarketPulse />);

/**
 * HomeSection goes in as a component, not as an element, which leaves it to HouseAppointments when
 * to draw the frame and with what inside.
 */
const Appointments = ({ onOpenCalendar }: HomeSectionProps) => (
  <HouseAppointments frame={HomeSection} onOpenCalendar={onOpenCalendar} />
);

/**
 * Labels double as React keys, so two features must not share one.
 */
function FeatureTiles({ features = [] }: HomeSectionProps) {
  if (features.length === 0) return null;
  return (
    <nav className={styles.tiles} aria-label="Begin">
      {features.map(({ icon, label, onClick }) => (
        <WordButton key={label} quiet sign={icon} onClick={onClick}>
          {label}
        </WordButton>
      ))}
    </nav>
  );
}

/**
 * The keys here are the field names of the reply, and briefingLines takes its parameter type from
 * this reader. A new count has to be added in both places to appear.
 */
const readBriefing = record({ new_docs: asCount, activity: asCount, saves: asCount });

/**
 * A zero count yields an empty string, which the filter drops. With new_docs 1, activity 0 and
 * saves 3 the result is "1 document updated since your last visit" and "3 saved items in your
 * workspace". All zeros give an empty list, and Briefing then shows no heading.
 */
function briefingLines({ new_docs, activity, saves }: ReturnType<typeof readBriefing>): string[] {
  return [
    new_docs ? `${new_docs} document${new_docs > 1 ? "s" : ""} updated since your last visit` : "",
    activity ? `${activity} vault actions recorded` : "",
    saves ? `${saves} saved item${saves > 1 ? "s" : ""} in your workspace` : "",
  ].filter(Boolean);
}

function Briefing(board: HomeSectionProps) {
  const { answer, error, loading, reload } = useLoaded("briefing", async (signal) => {
    const reply = await askHouse("/workspace/briefing", { ...askedWith(board), signal });
    // Throwing turns an answer with another state into a load error with a retry strip. Read as
    // counts instead, it could pass for a visit without news.
    if (!isRecord(reply) || reply.state !== "ok") throw new Error("No briefing");
    return briefingLines(readBriefing(reply));
  });
  // The outer div is drawn in every state, even when it is empty, so the ref keeps its element
  // while the sections inside come and go. Its tabIndex of -1 lets script focus it without adding
  // a stop for the Tab key.
  const place = useFocusKept<HTMLDivElement>(loading);
  return (
    <div ref={place} tabIndex={-1} className={styles.place}>
      {error ? (
        <HomeSection>
          <ErrorStrip retryLabel="RETRY" onRetry={() => void reload()}>
            The house briefing could not be retrieved.
          </ErrorStrip>
        </HomeSection>
      ) : null}
      {loading && !answer ? (
        <HomeSection>
          <p role="status" className={styles.caption}>
            PULLING THE HOUSE BRIEFING…
          </p>
        </HomeSection>
      ) : null}
      {answer?.length && !error ? (
        <HomeSection title="SINCE YOU WERE LAST HERE">
          <ul className={styles.lines}>
            {answer.map((line) => (
              <li key={line}>{line}</li>
            ))}
          </ul>
        </HomeSection>
      ) : null}
    </div>
  );
}

function Facts({ facts = [], onAsk }: HomeSectionProps) {
  if (facts.length === 0) return null;
  return (
    <HomeSection title="THE HOUSE NOTES">
      <div className={styles.columns}>
        {facts.map(({ label, value, accent, ask }) => {
          // Built once for both forms below, so a fact looks the same inside a button or a
          // paragraph.
          const fact = (
            <>
              <span className={styles.caption}>{label}</span>
              <b style={accent ? { color: accent } : undefined}>{value}</b>
            </>
          );
          // A fact becomes a button only if it carries a question; an empty one counts as none.
          // The press sends that question, not the label or value.
          return ask ? (
            <button key={label} type="button" onClick={() => onAsk?.(ask)}>
              {fact}
            </button>
          ) : (
            <p key={label}>{fact}</p>
          );
        })}
      </div>
    </HomeSection>
  );
}

function HousePrompts({ presets = [], isPrivateOffice, onAsk }: HomeSectionProps) {
  // Presets passed in win in either mode. The desk prompts step in only for a private office that
  // was given none.
  const prompts = presets.length === 0 && isPrivateOffice ? DESK_PROMPTS : presets;
  return (
    <HomeSection title="ASK THE HOUSE">
      {prompts.map((prompt) => (
        <button
          key={prompt}
          type="button"
          className={classNames(styles.line, styles.prompt)}
          onClick={() => onAsk?.(prompt)}
        >
          {prompt}
        </button>
      ))}
    </HomeSection>
  );
}

const MOST_DOCUMENTS = 4;
/**
 * Shortens the name inside the question only. A title of 75 characters stands in full on its row,
 * while its first 60 go into the chat.
 */
const LONGEST_NAME = 60;

const readDocument = record({ id: asId, title: asText, name: asText });

/**
 * The handlers are taken out first, and the remaining props go to askedWith for the request.
 * Besides the first load, the list names the "zq:vault-filed" event as a reason to read again.
 */
function VaultDocuments({ onAsk, onOpenDoc, ...board }: HomeSectionProps) {
  const {
    answer: documents,
    error,
    loading,
    reload,
  } = useLoaded(
    "documents",
    async (signal) => {
      // The cut comes before the reading, so records after the fourth are never parsed. Which four
      // appear depends on the order of the reply.
      const found = asList(await askHouse("/documents/search?q=", { ...askedWith(board), signal }));
      return found.slice(0, MOST_DOCUMENTS).map(readDocument);
    },
    { events: ["zq:vault-filed"] },
  );
  const section = useFocusKept<HTMLElement>(loading);
  return (
    <HomeSection ref={section} title="FROM YOUR VAULT">
      <ErrorStrip retryLabel="RETRY" onRetry={() => void reload()}>
        {error && "Your vault could not be read."}
      </ErrorStrip>
      {documents || !loading ? null : (
        <p role="status" className={styles.note}>
          Consulting the vault…
        </p>
      )}
      {documents?.length === 0 ? (
        <p className={styles.note}>Nothing filed yet — anything you save or upload appears here.</p>
      ) : null}
      {documents?.map((document, at) => {
        // The || operator also passes over an empty title, so the name is tried next and
        // "Untitled" last.
        const name = document.title || document.name || "Untitled";
        const question = `Open "${name.slice(0, LONGEST_NAME)}" and tell me what matters in it — obligations, dates, and anything appreciating or depreciating.`;
        // A document without an id is keyed by its position in the list. The whole document goes
        // along with the question, so the receiver need not find it again from the shortened name.
        return (
          <div key={document.id || at} className={styles.row}>
            <button type="button" className={styles.line} onClick={() => onOpenDoc?.(document)}>
              {name}
            </button>
            <WordButton aria-label={`ASK ABOUT IT: ${name}`} onClick={() => onAsk?.(question, document)}>
              ASK ABOUT IT
            </WordButton>
          </div>
        );
      })}
    </HomeSection>
  );
}

/** What stands on the board, from top to bottom. A section without content takes no room. */
const SECTIONS: Readonly<Record<string, (board: HomeSectionProps) => ReactNode>> = {
  banners: HomeBanners,
  hero: HomeHero,
  meeting: HomeMeetingCard,
  desks: DeskStrip,
  pulse: Pulse,
  appointments: Appointments,
  features: FeatureTiles,
  briefing: Briefing,
  facts: Facts,
  holdings: OffplanHoldings,
  launches: TrackedLaunches,
  reminders: HomeReminders,
  prompts: HousePrompts,
  documents: VaultDocuments,
};

/** Whether the saved blueprint is offered. The concierge may decide it; else the board remembers for the tab. */
function useDraftOffer({ resumeDraft, draftDismissed, onDismissDraft }: HomeBoardProps, isPrivateOffice: boolean) {
  // The key identifies one particular draft, so a dismissal holds for that draft alone. If "a" was
  // dismissed and the saved draft now has key "b", the offer returns.
  const key = makeCorporateDraftDismissKey(resumeDraft);
  // The function form reads tab storage on the first render only; after that the state is kept up
  // to date by dismiss.
  const [dismissedKey, setDismissedKey] = useState(() => tabStorage.read(HOME_DISMISSED));
  // A draftDismissed of true or false overrules the remembered key, and only null or undefined
  // falls back to the comparison. An empty key means there is nothing to offer.
  return {
    key,
    isShown: isPrivateOffice && key !== "" && !(draftDismissed ?? key === dismissedKey),
    // Storage carries the choice over a remount, the state redraws the board now, and the callback
    // tells the parent. Where the parent passes draftDismissed, the offer goes away only once the
    // parent changes that value.
    dismiss: () => {
      tabStorage.write(HOME_DISMISSED, key);
      setDismissedKey(key);
      onDismissDraft?.(key);
    },
  };
}

/** The concierge's start page: the member's situation, read from top to bottom like a letter. */
export function HomeBoard(board: HomeBoardProps) {
  const { houseMode = "real_estate", surface = "", roleLabel = "" } = board;
  // One of the three signs is enough. The surface may contain the word anywhere, in upper or lower
  // case, but the role label needs "_corporate" ending at a word boundary: "member_corporate"
  // matches, "member_corporate_lead" does not, since an underscore counts as a word character.
  const isPrivateOffice = houseMode === "corporate" || /corporate/i.test(surface) || /_corporate\b/i.test(roleLabel);
  const draft = useDraftOffer(board, isPrivateOffice);
  // Object.entries keeps the written order of these names, so moving a line in SECTIONS moves the
  // section on the page. A key that looks like a whole number would jump to the front. The two
  // computed props come after the spread so that they win over board props of the same name.
  return (
    <div className={styles.board}>
      <div className={styles.letter}>
        {Object.entries(SECTIONS).map(([key, Section]) => (
          <LazyPart key={key}>
            <Section {...board} isPrivateOffice={isPrivateOffice} draft={draft} />
          </LazyPart>
        ))}
      </div>
    </div>
  );
}
