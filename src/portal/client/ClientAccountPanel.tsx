/*
 * Shows a client's standing with the House and lets them choose level, market and contact
 * channels. The standing arrives as a prop in one of four states: not answered, failed, answered
 * without a record, or on file; the panel derives from it what is shown and whether choices are
 * open. A choice is saved through the given function first, and the terminal's own level or market
 * is set only after that has succeeded. All choices share one running action, so they close
 * together while one is being saved. The papers and the mailbox can each be scrolled to when the
 * account is opened for them.
 */
import { type ComponentProps, type ReactNode, type Ref, useEffect, useId, useRef } from "react";
import { MemberMailboxCard } from "../../messaging/mail/member/MemberMailboxCard";
import { useAction } from "../../session/actions/useAction";
import { AgreementsArchive } from "../../session/agreements/AgreementsArchive";
import type { ClientProfile, ClientStanding } from "../../session/clientProfile";
import { bringToTop } from "../../ui/focus/bringToTop";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { useFocusReturn } from "../../ui/focus/useFocusReturn";
import { PanelHead } from "../../ui/panels/PanelHead";
import { AedValue } from "../../ui/primitives/AedValue";
import { DiamondGlyph } from "../../ui/primitives/DiamondGlyph";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { Fact, Facts } from "../../ui/records/Facts";
import { classNames } from "../../ui/styles/classNames";
import { PORTAL_THEME } from "../../ui/styles/palette";
import { useReducedMotion } from "../../ui/window/useReducedMotion";
import { KycDocumentsPanel } from "../../vault/kyc/KycDocumentsPanel";
import { MARKET_SCOPES, type Preferences, type SavedPreferences } from "../state/clientStanding";
import { AUTONOMY_LEVELS, CONTACT_CHANNELS, switchedChannels } from "./accountPreferences";
import styles from "./ClientAccountPanel.module.css";

/** What the account is opened for. */
export interface AccountFocus {
  /** "kyc" brings the client's papers into view, "email" their mailbox. */
  focusSection?: string;
  /**
   * Ends up as a data attribute on the follow-up banner, and a change of it also scrolls to the
   * section again.
   */
  highlightDocId?: string;
  /** Another one for each time that it is asked for. */
  openSeq?: number;
}

interface ClientAccountPanelProps extends AccountFocus {
  client: ClientProfile;
  /** Undefined until the House has answered. */
  standing: ClientStanding | { error: string } | undefined;
  /**
   * A refusal comes back as a result that isn't ok, with its error text; the panel turns it into a
   * thrown error.
   */
  saveStanding: (preferences: Preferences) => Promise<SavedPreferences>;
  /** The level that the terminal knows of, where the House names none. */
  autonomy?: string;
  /**
   * Called with the key of the level once the House has accepted it, not at the click.
   */
  setAutonomy: (clientId: string, level: string) => void;
  /** The key of the market in force. */
  market: string;
  /**
   * Takes the key, while the House is sent the label: choosing "UK" saves "UK" and hands "uk" on
   * here.
   */
  setMarket: (clientId: string, key: string) => void;
  /**
   * Becomes the retry of the error strip that a failed read shows.
   */
  onReadAgain?: () => void;
}

/** A choice that is closed while one is being saved. */
function ChoiceButton({ disabled = false, ...button }: ComponentProps<"button">) {
  // A button that becomes disabled loses the keyboard focus. This hook follows the disabled state
  // to give it back once the save is over.
  const focusReturn = useFocusReturn(disabled);
  // The order counts: a prop from the caller replaces one of the same name from focusReturn, and
  // disabled comes last so that it matches what the hook was told.
  return <button type="button" {...focusReturn} {...button} disabled={disabled} />;
}

/**
 * The generated id ties each heading to its section, so several parts can stand on one page
 * without clashing. The ref reaches the section element itself, which scrolling to the mailbox
 * depends on.
 */
function Part({ title, ref, children }: { title: string; ref?: Ref<HTMLElement>; children: ReactNode }) {
  const id = useId();
  return (
    <section ref={ref} className={styles.part} aria-labelledby={id}>
      <h2 id={id}>{title}</h2>
      {children}
    </section>
  );
}

/**
 * The record decides first, then the check: without a record it is "none", with one only the exact
 * value "VERIFIED" gives "verified", and any other value shows as in review.
 */
const IDENTITY = {
  verified: <StatusChip tone="green">VERIFIED</StatusChip>,
  review: <StatusChip tone="amber">IN REVIEW</StatusChip>,
  none: <StatusChip tone="dim">NOT ON FILE</StatusChip>,
};

/** Brings a section into view whenever the account is opened for it. */
function useSection(name: string, { focusSection, highlightDocId, openSeq = 0 }: AccountFocus) {
  const section = useRef<HTMLElement>(null);
  // The effect below doesn't depend on this, so a changed motion setting alone doesn't scroll the
  // page; it counts from the next request on.
  const behavior = useReducedMotion() ? "instant" : "smooth";
  const isAsked = focusSection === name;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the same asked for again is shown again
  useEffect(() => {
    // The parent is taken to be the whole account, so a part that uses this hook must stay a
    // direct child of the account's section. A wrapper in between would be passed on in its place.
    const account = section.current?.parentElement;
    // What bringToTop returns becomes the effect's cleanup: React runs it before the next request
    // is handled and when the part goes away. If the section isn't the one asked for, nothing
    // happens.
    if (isAsked && section.current && account) return bringToTop(section.current, account, behavior);
  }, [isAsked, highlightDocId, openSeq]);
  // The papers also need to know whether they were asked for, to show their banner; the mailbox
  // uses the ref alone.
  return { section, isAsked };
}

function KycPart(focus: AccountFocus) {
  // The banner stays for as long as the focus names "kyc", not just for the scroll. An empty
  // document id leaves its data attribute off.
  const { section, isAsked } = useSection("kyc", focus);
  return (
    <section
      ref={section}
      id="client-account-kyc"
      data-testid="client-account-kyc"
      aria-label="Identity and KYC"
      className={styles.part}
    >
      {isAsked ? (
        <div
          className={styles.followUp}
          data-testid="client-kyc-followup-banner"
          data-highlight-doc-id={focus.highlightDocId || undefined}
        >
          <strong>IDENTITY & KYC FOLLOW-UP</strong>
          <p>Identity & KYC Verification: review verified documents or upload requested updates below.</p>
        </div>
      ) : null}
      <KycDocumentsPanel />
    </section>
  );
}

/** How the client stands with the House, their papers, and how they want the House to work with them. */
export function ClientAccountPanel(props: ClientAccountPanelProps) {
  // Everything not picked out here lands in focus and is handed on to the papers, so a new prop of
  // the panel must be added to this list.
  const { client, standing, saveStanding, autonomy, setAutonomy, market, setMarket, onReadAgain, ...focus } = props;
  // An answer is told by its on_file key and not by its value, so a client without a record still
  // counts as answered. Loading and failure both leave this undefined.
  const answer = standing && "on_file" in standing ? standing : undefined;
  // Narrower than answer: level and channels are shown from any answer, while tier, ceiling and
  // the right to change something need a record on file.
  const onFile = answer?.on_file ? answer : undefined;
  const { tier, ceiling } = onFile ?? {};
  const channels = answer?.channels;
  // The House's word comes first, then the terminal's, then "standard", but the last only after an
  // answer. With neither naming a level, an answered standing presses Standard and a failed one
  // presses none. An empty string counts as not named.
  const level = answer?.autonomy || autonomy || (answer && "standard");

  const { section: email } = useSection("email", focus);

  const { run, busy, told } = useAction();
  // Closed without a record as well as during a save. Since all choices share busy, a second one
  // can't start from a list of channels that the first is about to change.
  const closed = !onFile || busy;
  // An empty string means no failure, which keeps the error strip away.
  const failure = standing && "error" in standing ? standing.error : "";
  // Retry disappears together with the failure, so the focus needs a place to go. The account's
  // section takes it, which is why it has a tabIndex of -1.
  const account = useFocusKept<HTMLElement>(failure);
  // The one way for all three kinds of choice. Each call passes only the preference that changed,
  // the words for success and, for level and market, what to set in the terminal afterwards.
  // Channels need no such step; their switches follow the standing.
  const save = (preferences: Preferences, success: string, onSaved?: () => void) =>
    run(async () => {
      const saved = await saveStanding(preferences);
      // Throwing ends the action as failed, so onSaved is skipped and the terminal keeps its old
      // value. The text is then shown in the status line at the foot of the account.
      if (!saved.ok) throw new Error(saved.error);
      onSaved?.();
      return success;
    }, "Your choice could not be saved.");

  return (
    <section ref={account} tabIndex={-1} aria-label="Account" className={styles.account}>
      <PanelHead title="Account" note="your standing with the House" />
      {onFile ? <p className={styles.label}>Your choices are saved to your client record</p> : null}
      {standing ? null : (
        <p role="status" className={styles.state}>
          Reading your standing…
        </p>
      )}
      {failure ? (
        <div className={styles.state}>
          <ErrorStrip onRetry={onReadAgain}>Your standing could not be read right now — {failure}</ErrorStrip>
        </div>
      ) : null}
      {answer && !onFile ? (
        <p className={classNames(styles.state, styles.notOnFile)}>
          Your client record is not on file with the House yet — the Desk sets your verification, tier and ceiling.
          Preferences can be saved once it is.
        </p>
      ) : null}

      <Part title="Verification & authority">
        <Facts className={styles.standing}>
          <Fact label="Identity">
            {answer ? IDENTITY[!onFile ? "none" : onFile.kyc === "VERIFIED" ? "verified" : "review"] : "—"}
          </Fact>
          <Fact label="Tier">{tier || "—"}</Fact>
          <Fact label="Ceiling">
            <AedValue v={ceiling || "—"} size={15} />
          </Fact>
        </Facts>
      </Part>

      <KycPart {...focus} />

      <section className={styles.part} aria-labelledby="client-account-agreements">
        <AgreementsArchive
          heading={<h2 id="client-account-agreements">Agreements · platform terms & executed contracts</h2>}
        />
      </section>

      <Part title="How you would like the Desk to work with you">
        <div className={styles.levels}>
          {AUTONOMY_LEVELS.map(({ key, label, meaning }) => (
            <ChoiceButton
              key={key}
              className={styles.level}
              aria-pressed={key === level}
              disabled={closed}
              onClick={() =>
                save({ autonomy: key }, "Saved — the Desk sees your preference.", () => setAutonomy(client.id, key))
              }
            >
              <DiamondGlyph color={key === level ? PORTAL_THEME.goldHi : "#2A2317"} />
              <span>{label}</span>
              <small>{meaning}</small>
            </ChoiceButton>
          ))}
        </div>
        <p className={styles.note}>
          A preference for the Desk, not an automatic instruction. Signatures, fund releases and title transfers always
          require you — regardless of setting.
        </p>
      </Part>

      <Part title="Markets · where the House sources for you">
        <div className={styles.markets}>
          {MARKET_SCOPES.map(({ key, label }) => (
            <ChoiceButton
              key={key}
              aria-pressed={key === market}
              disabled={closed}
              onClick={() =>
                save({ market: label }, `Saved — sourcing follows ${label}.`, () => setMarket(client.id, key))
              }
            >
              {label}
            </ChoiceButton>
          ))}
        </div>
        {answer?.market_on_file ? (
          <p className={styles.note}>
            On file with the House: {answer.market_on_file} — choose a market above to change it.
          </p>
        ) : null}
        <p className={styles.note}>
          Every sourcing sweep runs in your selected market — plus the House's own secured inventory, always. Switch at
          any time; live mandates follow.
        </p>
      </Part>

      <Part title="How the House reaches you">
        <ul className={styles.channels}>
          {CONTACT_CHANNELS.map(({ key, label }) => (
            <li key={key}>
              {label}
              {channels ? (
                <ChoiceButton
                  role="switch"
                  aria-checked={channels.includes(key)}
                  aria-label={`${key} contact`}
                  className={styles.switch}
                  disabled={closed}
                  onClick={() => save({ channels: switchedChannels(channels, key) }, "Saved — the Desk will use this.")}
                />
              ) : (
                <span>—</span>
              )}
            </li>
          ))}
        </ul>
      </Part>

      <Part ref={email} title="Email">
        <MemberMailboxCard />
      </Part>
      <p role="status" className={classNames(styles.said, told.done && styles.saved)}>
        {told.done || told.error}
      </p>
    </section>
  );
}
