/** How far from the end still counts as reading the newest message, in pixels. */
const NEAR_END = 48;
/** For so long after a wheel, finger or key moved the thread, nothing else does. */
const HAND_MS = 250;
/** What is kept in sight stands clear of the window's edge. */
const CLEAR = 24;

const SHOW = "zq:show-in-thread";

/** Brings a part of a thread into view from its top, and keeps it there until the member scrolls or writes. */
export function showInThread(part: Element): void {
  part.dispatchEvent(new Event(SHOW, { bubbles: true }));
}

/** Whether the browser leaves what is being read where it is when something above grows. Safari does from version 27 on. */
export const holdsPlace = () => CSS.supports("overflow-anchor", "auto");

/** What is new at a thread's end, by the ids that its rows carry as `data-message`. */
export interface ThreadNews {
  newest?: string;
  /** The member's own message, while it is among the newest. */
  own?: string;
  /** The newest message, while its words arrive. */
  arriving?: string;
  /** People talk: nobody's words are a reply that is read from its beginning, and who is at the end stays there. */
  isTalk?: boolean;
  /** The oldest message on screen: others were put above when it is another one. */
  first?: string;
}

/** How far down a thread may go; null leaves it where the member has put it. */
type Hold = (() => number) | null;

const toEnd = () => Number.POSITIVE_INFINITY;

/** What stands at the upper edge of the window, down to a paragraph. What scrolls by itself counts as one part. */
function partRead(whole: Element, edge: number): Element {
  if (getComputedStyle(whole).overflowY !== "visible") return whole;
  const part = [...whole.children].find((each) => each.getBoundingClientRect().bottom > edge);
  return part ? partRead(part, edge) : whole;
}

/**
 * Moves a thread for its reader. What they ask goes to the top, and the room below it is the reply's: both stay in sight
 * however the reply grows. Whoever scrolls to the end follows the words there; elsewhere nothing moves.
 */
export function createThreadView(view: HTMLElement, thread: HTMLElement) {
  let known: ThreadNews | undefined;
  let question: Element | null = null;
  let reply: Element | null = null;
  /** "opened" until the member does something. */
  let stage: "opened" | "read" | "asked" = "opened";
  let hold: Hold = toEnd;
  /** What stands free below the newest message. */
  let room = 0;
  /** As it was before the thread grew. */
  let wasNearEnd = true;
  /** What is being read, and its place in the thread, where the browser doesn't hold it. */
  let read: { part: Element; place: number } | undefined;

  let top = 0;
  let { clientWidth: width, clientHeight: height } = view;
  let turned = Number.NEGATIVE_INFINITY;
  let moved = Number.NEGATIVE_INFINITY;
  const onHand = () => {
    moved = performance.now();
  };
  const isInHand = () => performance.now() - moved < HAND_MS;
  // A window that is turned breaks every line anew, and the browser shifts the thread to keep its place.
  const isTurning = () => {
    if (view.clientWidth !== width) turned = performance.now();
    width = view.clientWidth;
    return performance.now() - turned < HAND_MS;
  };

  const rowOf = (id?: string) => (id ? view.querySelector(`[data-message="${CSS.escape(id)}"]`) : null);
  const topOf = (part: Element) =>
    part.getBoundingClientRect().top - view.getBoundingClientRect().top + view.scrollTop - CLEAR;
  const toQuestion = () => {
    if (!question?.isConnected) return toEnd();
    // A long question, or the receipt of its files, would leave the reply no place.
    return Math.max(topOf(question), reply?.isConnected ? topOf(reply) - view.clientHeight / 2 : 0);
  };

  const end = () => view.scrollHeight - view.clientHeight;
  const place = () => (hold ? Math.max(0, Math.min(hold(), end())) : view.scrollTop);
  const keepPlace = () => {
    top = view.scrollTop;
    wasNearEnd = end() - top < NEAR_END;
    if (holdsPlace() || view.clientHeight === 0) return;
    const part = partRead(thread, view.getBoundingClientRect().top);
    read = { part, place: topOf(part) };
  };
  /** Comes before all that asks where the thread stands, for other browsers have done it by then. */
  const holdPlace = () => {
    const grown = read?.part.isConnected && view.clientHeight > 0 ? topOf(read.part) - read.place : 0;
    if (!read || Math.abs(grown) < 1) return;
    // In a thread that has become shorter, the browser has led back to the new end.
    const cut = top > end() ? top - view.scrollTop : 0;
    read.place += grown;
    top += grown;
    // A new "scrollTop" would undo what the hand has moved meanwhile.
    view.scrollBy({ top: cut + grown, behavior: "instant" });
  };

  /** The thread may have grown or shrunk since, and that is no scrolling. A search and the scrollbar need no hand. */
  const wasMoved = () => {
    // Rows that have just come turn out shorter than was thought, and the browser can't leave it where it was.
    if (isTurning() || top > end() + 1) return false;
    const due = place();
    return view.scrollTop < Math.min(top, due) - 1 || view.scrollTop > Math.max(top, due) + 1;
  };
  const onScroll = () => {
    holdPlace();
    if (wasMoved()) onHand();
    const isHeld = hold && !(isInHand() && Math.abs(view.scrollTop - place()) > 1);
    keepPlace();
    if (isHeld) return;
    if (stage === "opened") stage = "read";
    // While the reply has room, the thread's end is where its question stands at the top.
    hold = wasNearEnd ? (room > 0 ? toQuestion : toEnd) : null;
  };

  const makeRoom = () => {
    const taken = thread.getBoundingClientRect().height;
    // Where it grows with its thread there is no end to it.
    if (Math.abs(taken - view.clientHeight) < 1 || view.clientHeight > window.innerHeight) return;
    const needed = stage === "asked" && question?.isConnected ? toQuestion() + view.clientHeight : 0;
    const free = Math.max(0, Math.ceil(needed - taken + room));
    if (free !== room) thread.style.setProperty("--thread-room", `${free}px`);
    room = free;
  };
  const move = () => {
    makeRoom();
    if (hold && !isInHand()) view.scrollTop = place();
    keepPlace();
  };
  const onSize = () => {
    holdPlace();
    // Its event is still to come.
    if (wasMoved()) onScroll();
    const isResized = isTurning() || view.clientHeight !== height;
    height = view.clientHeight;
    // Cards that come after the words must not push them away from who reads them at the end.
    if (hold !== toEnd || stage === "opened" || known?.arriving || known?.isTalk || isResized) return move();
    makeRoom();
    keepPlace();
  };

  return {
    /** Follows the thread while it is on screen. */
    enter(): () => void {
      // Before the first picture, for the browser draws only what is near the window.
      move();
      const sizes = new ResizeObserver(onSize);
      sizes.observe(thread);
      sizes.observe(view);
      const listening = new AbortController();
      const options = { passive: true, signal: listening.signal };
      view.addEventListener("scroll", onScroll, options);
      for (const hand of ["wheel", "touchmove", "keydown"]) view.addEventListener(hand, onHand, options);
      const onShow = ({ target }: Event) => {
        const part = target as Element;
        if (stage === "opened") stage = "read";
        hold = () => (part.isConnected ? topOf(part) : view.scrollTop);
        moved = Number.NEGATIVE_INFINITY;
        move();
      };
      view.addEventListener(SHOW, onShow, options);
      return () => {
        sizes.disconnect();
        listening.abort();
      };
    },

    /** Takes notice of what is new, once it stands in the thread. */
    hear(news: ThreadNews): void {
      holdPlace();
      const before = known;
      known = { ...news, own: news.own ?? before?.own };
      const isNew = before !== undefined && news.newest !== before.newest;
      const isAsked = before !== undefined && known.own !== before.own;
      if (known.own !== before?.own) {
        question = news.isTalk ? null : rowOf(known.own);
        reply = null;
        hold = toQuestion;
      }
      if (news.arriving && news.arriving !== before?.arriving) reply = rowOf(news.arriving);
      if (isAsked || (stage === "opened" && news.arriving)) {
        stage = "asked";
        moved = Number.NEGATIVE_INFINITY;
        // At once: once the browser has shifted the thread, nobody could tell that from scrolling.
        move();
      } else if (stage === "opened" && isNew) {
        // What has happened since the last visit.
        hold = toEnd;
      } else if (hold === toEnd && wasNearEnd && (isNew || (before?.arriving && !news.arriving))) {
        // Another message, or the last words of this one.
        move();
      }
    },
  };
}
