import { useMemo, useState } from "react";
import { useLoaded } from "../../session/loading/useLoaded";
import { askHouse, HouseRefusal } from "../../session/requests/askHouse";
import { asRecord, asText } from "../../session/requests/replyFields";
import { asTrue, listOf, record } from "../../session/requests/replyRecords";
import type { PanelContext } from "./panelContext";
import type { SplitViewState } from "./splitViewState";

const readPreview = record({
  title: asText,
  excerpt: asText,
  paragraphs: listOf(asText),
  /** The site allows being shown in a frame. */
  embeddable: asTrue,
});
export type WebPagePreview = ReturnType<typeof readPreview>;

/** What the House's reader made of the page on screen. */
export interface OpenedPage {
  preview: WebPagePreview | null;
  reading: boolean;
  error: string;
  /** The page itself is shown, not the text read from it. */
  live: boolean;
  setLive: (live: boolean) => void;
}

export interface OpenedSource {
  /** What a document or a web page tells the model; undefined when neither is on screen, null until it is known. */
  context: PanelContext | null | undefined;
  page: OpenedPage;
}

const NO_READER_FOR_FORMAT =
  "Reader mode does not support this format. The live page is shown when the publisher permits it.";
const NO_READER =
  "Reader preview is unavailable. Try the live page, ask the Desk to search and summarize in chat, or open the original in a new tab.";

interface Reading {
  preview: WebPagePreview | null;
  error: string;
  live: boolean;
}

async function readPage(url: string, signal: AbortSignal): Promise<Reading> {
  try {
    const preview = readPreview(await askHouse(`/workspace/web-preview?url=${encodeURIComponent(url)}`, { signal }));
    return { preview, error: "", live: preview.embeddable };
  } catch (failure) {
    const isFormat = failure instanceof HouseRefusal && failure.status === 415;
    return { preview: null, error: isFormat ? NO_READER_FOR_FORMAT : NO_READER, live: isFormat };
  }
}

async function readDocumentContext(id: string, signal: AbortSignal): Promise<PanelContext | null> {
  try {
    const told = asRecord(await askHouse(`/workspace/panel-context/${encodeURIComponent(id)}`, { signal }));
    const { title, name, excerpt } = told;
    return { ...told, kind: "vault", title: asText(title), name: asText(name), excerpt: asText(excerpt) };
  } catch {
    return null;
  }
}

/** Reads what the model may know of the document or web page on screen, and the page's text for the member. */
export function useOpenedSource({ mode, docId, url }: SplitViewState): OpenedSource {
  const shownDocument = mode === "doc" && docId ? docId : null;
  const shownPage = mode === "url" && url ? url : null;
  const document = useLoaded(shownDocument, (signal) => readDocumentContext(shownDocument ?? "", signal));
  const page = useLoaded(shownPage, (signal) => readPage(shownPage ?? "", signal));
  const [chosen, setChosen] = useState({ url: "", live: false });

  const reading = page.answer;
  const context = useMemo<PanelContext | null | undefined>(() => {
    if (shownDocument) return document.answer ?? null;
    if (!shownPage) return undefined;
    if (!reading) return null;
    const { title, excerpt } = reading.preview ?? { title: shownPage, excerpt: "" };
    return { kind: "url", name: shownPage, title, excerpt };
  }, [shownDocument, shownPage, document.answer, reading]);

  return {
    context,
    page: {
      preview: reading?.preview ?? null,
      reading: page.loading,
      error: reading?.error ?? "",
      live: chosen.url === shownPage ? chosen.live : (reading?.live ?? false),
      setLive: (live) => setChosen({ url: shownPage ?? "", live }),
    },
  };
}
