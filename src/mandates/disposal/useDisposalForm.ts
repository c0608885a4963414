/*
 * Holds the state of a form in which a client puts up a home for sale: the entry, the attached
 * documents and what was read from each document. Uploaded files join the list, and an effect then
 * has each new document inspected once. From the entry and the readings it works out which papers
 * go along with the home, which of them is the deed and which facts can be filled in. Submitting
 * works the papers out again from the entry as it stands at that moment. Uploading and submitting
 * run through the same action.
 */
import { useEffect, useRef, useState } from "react";
import { useAction } from "../../session/actions/useAction";
import { ownVisibility } from "../../session/firmPrivacy";
import { useHouseRecords } from "../../session/loading/houseRecords";
import { HouseRefusal } from "../../session/requests/askHouse";
import { failureText } from "../../session/requests/replyFailure";
import { asText, type ReplyRecord } from "../../session/requests/replyFields";
import { asId } from "../../session/requests/replyRecords";
import { useHoldsWords } from "../../ui/dialogs/heldWords";
import { useEntry } from "../../ui/fields/useEntry";
import { useSettled } from "../../ui/timing/useSettled";
import { sendToVault } from "../../vault/upload/sendToVault";
import { clientDisposals } from "../records/clientLists";
import type { MandateDocument } from "../records/mandateDocuments";
import { areOfOneHome, papersAlong, papersTelling } from "../sales/homeNames";
import { knownThere, likelySaleOf } from "../sales/salesOnRecord";
import {
  type DeedInspection,
  DISPOSAL_DOCUMENT_LIMIT,
  type DisposalEntry,
  disposalBody,
  factsOfDeed,
  firstDocuments,
  firstEntry,
  inspectTitleDeed,
  readDeedInspection,
  type SellDraft,
  submitDisposal,
  withAssetClass,
} from "./disposalIntake";

/** Files one document; what fails is told with the file's name. */
async function fileDocument(file: File): Promise<MandateDocument> {
  try {
    const filed = await sendToVault(file, {
      visibility: await ownVisibility(),
      unconfirmed: `${file.name} was not confirmed in the Vault`,
    });
    return { id: filed.id, title: asText(filed.name) || file.name };
  } catch (failure) {
    // A refusal that has a status is told under the file's name. Other failures, and refusals
    // without a status, go on unchanged to the action that called.
    if (!(failure instanceof HouseRefusal && failure.status)) throw failure;
    throw new Error(`${file.name}: ${failure.words || "could not be uploaded"}`);
  }
}

interface DisposalFormSetting {
  clientId: string;
  prefill?: SellDraft;
  onSubmitted: (recorded: ReplyRecord) => void;
}

/** A home that a client describes for the House to sell. */
export function useDisposalForm({ clientId, prefill, onSubmitted }: DisposalFormSetting) {
  const { entry, field, change } = useEntry(() => firstEntry(prefill));
  const [docs, setDocs] = useState(() => firstDocuments(prefill));
  const [namedDeed, setNamedDeed] = useState(asId(prefill?.deed_node_id));
  const [readings, setReadings] = useState<Readonly<Record<string, DeedInspection>>>({});
  // There is no setter, so this keeps the entry and documents of the first render for as long as
  // the form lives.
  const [begunWith] = useState({ entry, docs });
  /** One at a time: what is on its way to the Vault belongs to the sale. */
  const { run, busy, told: outcome } = useAction();
  // Tells an upload from a submit, since busy stands for both.
  const [uploading, setUploading] = useState(false);

  const [asked, setAsked] = useState(prefill?.asset_class);
  // Setting state during a render makes React render again at once. The two are equal by then,
  // which is what ends the loop. When the prefill brings another class, that class replaces the
  // chosen one, or "residential" does if it brings none.
  if (asked !== prefill?.asset_class) {
    setAsked(prefill?.asset_class);
    change({ asset_class: asText(prefill?.asset_class) || "residential" });
  }

  // Ids already sent for inspection. Without them each change to the documents would have all of
  // them read again. An id stays here after its document is removed, and so does its reading.
  const begun = useRef(new Set<string>());
  useEffect(() => {
    for (const { id } of docs) {
      if (begun.current.has(id)) continue;
      begun.current.add(id);
      const keep = (reading: DeedInspection) => {
        // A reading counts only if it names the document that was asked about. The updater adds it
        // to the latest readings, as several inspections may end in any order.
        if (reading.node_id === id) setReadings((now) => ({ ...now, [id]: reading }));
      };
      // A failed inspection is stored as a reading, too, with a warning and marked unreadable. It
      // is given the id so that it can pass the check in keep.
      inspectTitleDeed(id).then(keep, (failure: unknown) =>
        keep({
          ...readDeedInspection({
            node_id: id,
            warnings: [failureText(failure, "The document could not be read.")],
          }),
          unreadable: true,
        }),
      );
    }
  }, [docs]);

  /** What goes along with the home as it is named by then. */
  const papersWith = (home: DisposalEntry) => {
    const own = papersAlong(docs, home);
    // Documents that haven't been read yet are left out here, though they stay in own.
    const read = own.flatMap(({ id }) => readings[id] ?? []);
    // What was attached here goes along, too, but may be read to be another home's.
    const known = papersAlong(
      own.map(({ id, home: told }) => ({ home: told ?? readings[id]?.extracted_fields, reading: readings[id] })),
      home,
    );
    // The first paper recognized as a deed gives its id; with none it is an empty string.
    const deed = known.find(({ reading }) => reading?.recognized_as_deed)?.reading?.node_id ?? "";
    return { own, read, known, deed };
  };
  const named = useSettled(entry, 400);
  const { own, read, known: told, deed } = papersWith(named);
  // One paper supplies all the facts: the first that yields any. Facts from several papers aren't
  // mixed.
  const facts =
    papersTelling(told, named)
      .map(({ reading }) => (reading ? factsOfDeed(reading) : []))
      .find((each) => each.length > 0) ?? [];

  const { answer: sales } = useHouseRecords(clientDisposals, clientId || null);
  /** The House sells this home already: given from elsewhere, or its answer was lost. */
  const known = likelySaleOf(sales, {
    papers: own.map(({ id }) => id),
    deedRef: entry.title_deed_ref,
    address: entry,
  });
  // Compared by identity, so adding a document and removing it again still counts as a change:
  // filter makes a new array.
  const isChanged = docs !== begunWith.docs || entry !== begunWith.entry;
  useHoldsWords(isChanged && !known);

  return {
    entry,
    field,
    change,
    docs: own,
    read,
    deed,
    facts,
    known,
    knownThere: knownThere(sales, entry),
    isChanged,
    busy,
    uploading,
    error: outcome.error,
    chooseClass: (assetClass: string) => change(withAssetClass(entry, assetClass)),
    /** Fills what is still empty. */
    takeFacts: () =>
      change(Object.fromEntries(facts.filter(([name]) => !entry[name].trim()).map(([name, value]) => [name, value]))),
    removeDocument: (id: string) => {
      setDocs((now) => now.filter((each) => each.id !== id));
      // A deed named by the prefill is forgotten along with its document, or submit could still
      // fall back on it.
      setNamedDeed((now) => (now === id ? "" : now));
    },
    upload: (files: readonly File[]) =>
      run(async () => {
        setUploading(true);
        try {
          // One after another, so what was filed before a failure stays attached and the files
          // after it aren't sent.
          for (const file of files) {
            const filed = await fileDocument(file);
            // The limit is checked against the list as it is by then; docs in this closure is
            // still the one from before the upload.
            setDocs((now) => (now.length < DISPOSAL_DOCUMENT_LIMIT ? [...now, filed] : now));
          }
        } finally {
          setUploading(false);
        }
        return undefined;
      }, "Upload failed"),
    submit: () =>
      run(async () => {
        // Uses the entry itself and not the settled one the display follows, so the papers match
        // the home named in the same request. The deed among them is sent if they are all of one
        // home; otherwise the deed from the prefill is, if there is one.
        const papers = papersWith(entry);
        const recorded = await submitDisposal(
          clientId,
          // Of the deeds of several homes none is known to be this one's.
          disposalBody(entry, papers.own, (areOfOneHome(papers.known) && papers.deed) || namedDeed),
          () => "The disposal could not be submitted.",
          ["id", "status"],
        );
        onSubmitted(recorded);
        return undefined;
      }, "The disposal could not be submitted."),
  };
}

export type DisposalFormState = ReturnType<typeof useDisposalForm>;
