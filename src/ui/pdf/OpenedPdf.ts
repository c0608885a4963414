import { type PDFDocumentProxy, type PDFPageProxy, type RenderTask, TextLayer } from "pdfjs-dist/legacy/build/pdf.mjs";
import type { TextContent } from "pdfjs-dist/types/src/display/api";
import { safeExternalUrl } from "../../shell/links/externalAddress";
import { joinArabicWords } from "./arabicWords";

/** Phones draw no larger picture, and its four bytes a pixel are enough anywhere. */
const MOST_PIXELS = 16_000_000;

const A4 = { width: 595, height: 842 };

export interface PageSize {
  width: number;
  height: number;
}

/** A link leads to an address, or to another page of the document. */
export interface PageLink {
  id: string;
  /** Its place on the page, in per cent. */
  place: Record<"left" | "top" | "width" | "height", string>;
  address?: string;
  findPage?: () => Promise<number>;
}

/** A canvas keeps its memory until it is collected, which phones do too late. */
function release(picture: Element | null): void {
  if (picture instanceof HTMLCanvasElement) picture.width = 0;
}

/** As the library's own `getTextContent`, whose loop over the stream Safari doesn't know. */
async function textOf(page: PDFPageProxy): Promise<TextContent> {
  const reader = page.streamTextContent().getReader();
  const text: TextContent = { items: [], styles: {}, lang: null };
  for (;;) {
    const { done, value } = await reader.read();
    if (done) return text;
    text.items.push(...value.items);
    Object.assign(text.styles, value.styles);
    text.lang ??= value.lang;
  }
}

const percent = (part: number, whole: number) => `${((100 * part) / whole).toFixed(3)}%`;

/** A PDF whose pages can be drawn, each known by its place from 0 on. */
export class OpenedPdf {
  private constructor(
    private readonly pdf: PDFDocumentProxy,
    /** As the pages are seen, turned ones too. */
    readonly sizes: readonly PageSize[],
  ) {}

  static async of(pdf: PDFDocumentProxy): Promise<OpenedPdf> {
    const sizeOf = async (_: unknown, at: number): Promise<PageSize> => {
      try {
        const { width, height } = (await pdf.getPage(at + 1)).getViewport({ scale: 1 });
        return { width, height };
      } catch {
        // One that is damaged keeps a place among the others.
        return A4;
      }
    };
    return new OpenedPdf(pdf, await Promise.all(Array.from({ length: pdf.numPages }, sizeOf)));
  }

  private page(at: number) {
    return this.pdf.getPage(at + 1);
  }

  /** Draws a page in place of its last picture, which stays until then. Returns what stops it. */
  draw(at: number, place: HTMLElement, width: number, onFailure: () => void): () => void {
    const canvas = document.createElement("canvas");
    let drawing: RenderTask | undefined;
    let isWanted = true;
    const start = async () => {
      const page = await this.page(at);
      if (!isWanted) return;
      const whole = page.getViewport({ scale: 1 });
      const finest = Math.sqrt(MOST_PIXELS / (whole.width * whole.height));
      const viewport = page.getViewport({ scale: Math.min((width / whole.width) * devicePixelRatio, finest) });
      canvas.width = Math.ceil(viewport.width);
      canvas.height = Math.ceil(viewport.height);
      drawing = page.render({ canvas, viewport });
      await drawing.promise;
      if (!isWanted) return;
      release(place.firstElementChild);
      place.replaceChildren(canvas);
    };
    start().catch(() => {
      release(canvas);
      if (isWanted) onFailure();
    });
    return () => {
      isWanted = false;
      drawing?.cancel();
    };
  }

  /** Lets a page's picture go, and what it was drawn from. */
  clear(at: number, place: HTMLElement): void {
    release(place.firstElementChild);
    place.replaceChildren();
    this.page(at).then((page) => page.cleanup(), String);
  }

  /** Lays a page's words where they stand in its picture. Returns what takes them away. */
  write(at: number, place: HTMLElement): () => void {
    let words: TextLayer | undefined;
    let isWanted = true;
    const start = async () => {
      const page = await this.page(at);
      if (!isWanted) return;
      const viewport = page.getViewport({ scale: 1 });
      const text = await textOf(page);
      if (!isWanted) return;
      const textContentSource = { ...text, items: joinArabicWords(text.items.filter((item) => "str" in item)) };
      // Measured outside the page, whose styles would be worked out anew for every line.
      const container = document.createElement("div");
      words = new TextLayer({ textContentSource, container, viewport });
      await words.render();
      if (isWanted) place.replaceChildren(container);
    };
    // What can't be read may still be seen.
    start().catch(String);
    return () => {
      isWanted = false;
      words?.cancel();
      place.replaceChildren();
    };
  }

  async links(at: number): Promise<PageLink[]> {
    const page = await this.page(at);
    const view = page.getViewport({ scale: 1 });
    return (await page.getAnnotations()).flatMap(({ subtype, id, rect, url, dest }): PageLink[] => {
      const address = safeExternalUrl(url) ?? undefined;
      if (subtype !== "Link" || !(address || dest)) return [];
      const [x1 = 0, y1 = 0, x2 = 0, y2 = 0] = view.convertToViewportRectangle(rect);
      const place = {
        left: percent(Math.min(x1, x2), view.width),
        top: percent(Math.min(y1, y2), view.height),
        width: percent(Math.abs(x2 - x1), view.width),
        height: percent(Math.abs(y2 - y1), view.height),
      };
      return [{ id, place, ...(address ? { address } : { findPage: () => this.findPage(dest) }) }];
    });
  }

  private async findPage(goal: string | unknown[]): Promise<number> {
    const [page] = (typeof goal === "string" ? await this.pdf.getDestination(goal) : goal) ?? [];
    return typeof page === "number" ? page : this.pdf.getPageIndex(page as never);
  }
}
