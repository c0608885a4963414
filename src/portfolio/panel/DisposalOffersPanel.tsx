/*
 * Lists the offers on one sale and sends the client's accept, decline or counter for each. An
 * instruction goes out first, then the list is read again and put in place of the loaded one, the
 * rest of the portal is told, and the row keeps the words of what was sent. One action, one
 * counter entry and one error strip serve all rows, so while an instruction runs no other can be
 * started from here. When the client is led here, the first offer that could be answered at that
 * time is brought into view.
 */
import { useState } from "react";
import { useAction } from "../../session/actions/useAction";
import { useLoaded } from "../../session/loading/useLoaded";
import { HouseRefusal } from "../../session/requests/askHouse";
import { raise } from "../../shell/houseEvents";
import { TextField } from "../../ui/fields/Field";
import { FigureField } from "../../ui/fields/FigureField";
import { whenReadable } from "../../ui/fields/isReadable";
import { useEntry } from "../../ui/fields/useEntry";
import { useIntoView } from "../../ui/focus/useIntoView";
import { formatIsoDay } from "../../ui/formats/houseTime";
import { deviceAedText } from "../../ui/formats/moneyText";
import { SteadyRows } from "../../ui/lists/SteadyRows";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { factLine } from "../../ui/primitives/FactLine";
import { PanelSection } from "../../ui/primitives/PanelSection";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { classNames } from "../../ui/styles/classNames";
import { counterTerms, type DisposalOffer, fetchOffers, instructOffer, type OfferAnswer } from "./disposalOffers";
import styles from "./panel.module.css";

/** How an offer stands once an answer to it has arrived. It may also have ended without one. */
const ANSWERED: Readonly<Record<OfferAnswer, string>> = {
  accept: "accepted",
  decline: "rejected",
  counter: "countered",
};
/**
 * The answer is put in capitals, so "counter" begins the line as "COUNTER instruction sent".
 */
const sentText = (answer: OfferAnswer) =>
  `${answer.toUpperCase()} instruction sent — the Desk executes it inside the transaction room.`;

interface DisposalOffersPanelProps {
  disposalId: string;
  /** The client has been led to its home; another number each time. */
  asked?: number | false;
}

/** What buyers offer for a home, and the client's word to the Desk on each offer. */
export function DisposalOffersPanel({ disposalId, asked = false }: DisposalOffersPanelProps) {
  // setAnswer lets instruct put in the list that it has read itself, without another load.
  const {
    answer: offers,
    loading,
    error,
    reload,
    setAnswer,
  } = useLoaded(disposalId, (signal) => fetchOffers(disposalId, signal), { onReturn: true });
  /** What waited for the client when they were led here: an offer that comes later moves nobody. */
  const [found, setFound] = useState<{ asked: number | false; ref?: string }>();
  // Set while rendering, and only once for each value of asked: afterwards found.asked equals it
  // and the condition no longer holds. Before the first list, found is undefined, which differs
  // even from false, so the first finished load is recorded too.
  if (offers && !loading && found?.asked !== asked) {
    // The first in the order of the list; undefined when no offer can be answered.
    setFound({ asked, ref: offers.find(({ actionable }) => actionable)?.ref });
  }
  // False when no offer was waiting or nobody was led here. Otherwise it is the number of the
  // request, and a new number asks for the move again.
  const waiting = useIntoView<HTMLLIElement>(found?.ref !== undefined && found.asked);
  const { run, busy, told, clear } = useAction();
  // Whichever counter form is open writes into this one entry. Closing the form leaves the text; a
  // counter that went through empties it.
  const { entry, field, clear: empty } = useEntry({ figure: "", note: "" });
  // The ref of the offer whose counter form is open, or empty for none, so two forms are never
  // open together.
  const [countered, setCountered] = useState("");
  // The ref of the offer last sent. It isn't reset afterwards and therefore means something only
  // together with busy.
  const [sending, setSending] = useState("");
  /** What was told of each offer holds until that stands otherwise than it did then. */
  const [answered, setAnswered] = useState<Readonly<Record<string, { said: string; status: string }>>>({});

  const instruct = ({ ref, status }: DisposalOffer, answer: OfferAnswer) =>
    run(async () => {
      const terms = answer === "counter" ? counterTerms(entry.figure, entry.note) : {};
      // Accept and decline carry an empty object, which passes; only a counter without usable
      // terms stops here, before anything is sent.
      if (!terms) throw new Error("Enter the counter figure in AED before sending.");
      setSending(ref);
      let lost: HouseRefusal | undefined;
      try {
        await instructOffer(disposalId, ref, answer, terms);
      } catch (failure) {
        // A refusal that carries a status, or an error of another kind, ends the attempt here.
        // Only a HouseRefusal without a status goes on, because the instruction may have arrived
        // all the same.
        if (!(failure instanceof HouseRefusal) || failure.status) {
          // The offer may have ended meanwhile.
          void reload();
          throw failure;
        }
        lost = failure;
      }
      // A failed read gives undefined instead of an error; otherwise an instruction that went
      // through would be told as failed.
      const offers = await fetchOffers(disposalId).catch(() => undefined);
      // This decides a lost answer: a decline whose offer now stands as "rejected" counts as sent.
      // If the list couldn't be read or the offer isn't in it, there is no status to match and the
      // lost error is thrown.
      const now = offers?.find((offer) => offer.ref === ref);
      // Perhaps only its answer was lost.
      if (lost && now?.status !== ANSWERED[answer]) throw lost;
      // Without a fresh list the one on screen stays.
      if (offers) setAnswer(offers);
      // The sale's own line says what it waits for.
      raise("zq:disposals-updated", {});
      // Kept with the status just read, or with the earlier one if there is none. After an accept
      // that reads back as "accepted", the words stay while the row says "accepted" and go once it
      // says anything else.
      setAnswered((before) => ({ ...before, [ref]: { said: sentText(answer), status: now?.status ?? status } }));
      // Reached only on success, so after a failure the form stays open with what was typed.
      if (answer === "counter") {
        setCountered("");
        empty("figure", "note");
      }
      return undefined;
    }, "The instruction could not be sent.");

  return (
    <PanelSection label="Offers On This Property">
      {offers ? (
        offers.length > 0 ? (
          <SteadyRows className={styles.offers}>
            {offers.map((offer) => {
              const { ref, amount_aed, expires_at, status, actionable } = offer;
              // Compared with the status in the present list, so a reload alone can retire the
              // words.
              const said = answered[ref]?.status === status ? answered[ref].said : "";
              // The words hide the buttons even while the list still marks the offer as
              // actionable, which keeps the same instruction from being given twice.
              const isOpen = actionable && !said;
              return (
                <li
                  key={ref}
                  ref={ref === found?.ref ? waiting : undefined}
                  className={classNames(styles.offer, actionable && styles.open)}
                >
                  <div className={styles.line}>
                    <strong>{deviceAedText(amount_aed)}</strong>
                    <span className={styles.note}>
                      {factLine([ref, expires_at && `valid to ${formatIsoDay(expires_at)}`])}
                    </span>
                    {status ? (
                      <StatusChip tone={actionable ? "gold" : "dim"}>
                        {status.replaceAll("_", " ").toUpperCase()}
                      </StatusChip>
                    ) : null}
                  </div>
                  <p role="status" className={styles.done}>
                    {said}
                  </p>
                  {isOpen ? (
                    <div className={styles.ways}>
                      <PortalButton primary small disabled={busy} onClick={() => instruct(offer, "accept")}>
                        Instruct the Desk: Accept
                      </PortalButton>
                      <PortalButton small danger disabled={busy} onClick={() => instruct(offer, "decline")}>
                        Decline
                      </PortalButton>
                      <PortalButton
                        small
                        disabled={busy}
                        aria-expanded={countered === ref}
                        onClick={() => {
                          // An error from an earlier attempt has no bearing on the form that opens
                          // now.
                          clear();
                          // A second press on the same offer closes its form; a press on another
                          // moves the form there.
                          setCountered(countered === ref ? "" : ref);
                        }}
                      >
                        Counter…
                      </PortalButton>
                    </div>
                  ) : null}
                  {isOpen && countered === ref ? (
                    <form
                      aria-label="Counter"
                      className={styles.counter}
                      noValidate
                      onSubmit={whenReadable(() => instruct(offer, "counter"))}
                    >
                      <FigureField label="Counter figure (AED)" price focusOnOpen {...field("figure")} />
                      <TextField label="Note to the Desk (optional)" autoComplete="off" {...field("note")} />
                      <PortalButton primary small type="submit" disabled={busy}>
                        {busy && sending === ref ? "Sending…" : "Send counter"}
                      </PortalButton>
                    </form>
                  ) : null}
                </li>
              );
            })}
          </SteadyRows>
        ) : (
          <SpacedLabel>No formal offers registered yet. The House alerts you the moment one arrives.</SpacedLabel>
        )
      ) : error ? null : (
        <SpacedLabel>Reading registered offers…</SpacedLabel>
      )}
      <ErrorStrip onRetry={() => void reload()}>
        {error && "Offers could not be read right now — reopen the dossier to retry."}
      </ErrorStrip>
      <ErrorStrip>{told.error}</ErrorStrip>
      <p className={styles.note}>
        Your instruction is commercial direction to Zorv Qent. The Desk executes acceptances, declines and counters
        inside the transaction room and keeps you informed here.
      </p>
    </PanelSection>
  );
}
