/*
 * Opens, watches and replaces the socket that dictation runs over, while the speaker decides what
 * a loss means. engage leads to connect, which checks the session, opens the socket and starts
 * watching the page; the state then moves on with the socket's opening and the House's "ready",
 * and from there the speaker can send. When a socket closes by itself, the speaker is asked first,
 * and a timer brings a new one if it is still wanted. rest ends all of this, on idling, on logout
 * or by hand, until the next engage.
 */
import { registerSessionCacheCleaner } from "../../../session/sessionCaches";
import { getStoredToken, SESSION_TOKEN_KEY } from "../../../session/sessionStore";
import {
  DICTATION_RECONNECT_BACKOFF_MS as BACKOFF,
  DICTATION_HIDDEN_IDLE_CLOSE_MS,
  DICTATION_IDLE_CLOSE_MS,
  DICTATION_IDLE_ROTATE_MS,
  DICTATION_PING_MS,
} from "../dictationLimits";
import type { DictationFrame } from "./dictationFrames";
import { type DictationSocket, openDictationSocket, type PcmFrame } from "./dictationSocket";
import { dictationWsUrl } from "./dictationSocketAddress";

/** "authenticating" until the House has said "ready". */
export type DictationSocketState = "disconnected" | "connecting" | "authenticating" | "ready";

export interface DictationWsOptions {
  getRawToken?: () => string;
  getToken?: () => string;
  getWsUrl?: (apiBase?: string) => string;
  createWebSocket?: (address: string) => WebSocket;
  now?: () => number;
  /** Keeps many pages from coming back in the same moment. */
  jitterFn?: (delay: number) => number;
  isDocumentHidden?: () => boolean;
}

/** Who speaks over the connection. */
interface Speaker {
  isSpeaking: () => boolean;
  onReady: () => void;
  onFrame: (frame: DictationFrame) => void;
  /** The socket has gone, with its close code. Answers whether to open another. */
  onLost: (code: number, wasReady: boolean) => boolean;
  onSignedOut: () => void;
}

/** Keeps one socket: open while it may be used, young enough for the House, back after a loss, gone with the session. */
export function keepDictationConnection(
  {
    getRawToken = getStoredToken,
    getToken = getRawToken,
    getWsUrl = dictationWsUrl,
    createWebSocket = (address) => new WebSocket(address),
    now = Date.now,
    jitterFn = (delay) => Math.round(delay * (0.85 + Math.random() * 0.3)),
    isDocumentHidden = () => document.hidden,
  }: DictationWsOptions,
  speaker: Speaker,
) {
  let apiBase: string | undefined;
  let socket: DictationSocket | undefined;
  // Set when the socket is made and again when it opens, so its age counts from the opening.
  let openedAt = 0;
  let state: DictationSocketState = "disconnected";
  /** The token that the socket was opened with. */
  let identity = "";
  /** A composer may want to dictate soon. */
  let isEngaged = false;
  let hasEverConnected = false;
  let attempts = 0;
  let idleTimer: ReturnType<typeof setTimeout> | undefined;
  let pingTimer: ReturnType<typeof setInterval> | undefined;
  let reconnectTimer: ReturnType<typeof setTimeout> | undefined;
  let stopWatching: (() => void) | undefined;
  const listeners = new Set<(state: DictationSocketState) => void>();

  const changeState = (next: DictationSocketState) => {
    if (next === state) return;
    state = next;
    for (const listener of listeners) listener(state);
  };
  const socketAge = () => (socket ? Math.max(0, now() - openedAt) : 0);

  // With a reason this side closes it, which also silences its events, so onClose won't run;
  // without one it has closed already and is only forgotten.
  const closeSocket = (reason?: string) => {
    clearInterval(pingTimer);
    if (reason) socket?.close(reason);
    socket = undefined;
    changeState("disconnected");
  };
  const closeOlderThan = (age: number) => {
    if (socketAge() >= age) closeSocket("pre_timeout_rotate");
  };

  /** Closes everything; only a new wish to dictate opens it again. */
  const rest = (reason: string) => {
    isEngaged = false;
    clearTimeout(idleTimer);
    clearTimeout(reconnectTimer);
    closeSocket(reason);
    stopWatching?.();
    stopWatching = undefined;
  };
  const signOut = () => {
    identity = "";
    // The speaker forgets its utterance before the socket goes, so the end of the session isn't
    // reported as a failure.
    speaker.onSignedOut();
    rest("logout");
  };
  const armIdleTimer = () => {
    clearTimeout(idleTimer);
    if (!isEngaged) return;
    const onIdle = () => (speaker.isSpeaking() ? armIdleTimer() : rest("idle"));
    idleTimer = setTimeout(onIdle, isDocumentHidden() ? DICTATION_HIDDEN_IDLE_CLOSE_MS : DICTATION_IDLE_CLOSE_MS);
  };

  /** Whether the session still stands. One that was renewed gets a socket of its own. */
  const isSignedIn = (): boolean => {
    const token = getToken();
    if (identity && !token) signOut();
    if (socket && identity !== token) {
      // Read before closeSocket, which resets the state. The speaker has to be told here because a
      // close from this side raises no onClose; its answer goes unused, as no reconnect is timed
      // here.
      const wasReady = state === "ready";
      closeSocket("identity_changed");
      speaker.onLost(1000, wasReady);
    }
    return token !== "";
  };
  // An engaged composer alone brings back only a House that has been ready once; speech is reason
  // enough by itself.
  const isWanted = () => speaker.isSpeaking() || (isEngaged && hasEverConnected);

  const onClose = (code: number) => {
    const wasReady = state === "ready";
    closeSocket();
    clearTimeout(reconnectTimer);
    // In this order, for onLost may end the utterance, and isWanted has to see that.
    if (!speaker.onLost(code, wasReady) || !isWanted()) return;
    // The first loss takes the first entry of BACKOFF; once attempts runs past the end, the last
    // one repeats. A "ready" or a return to the page starts over.
    const delay = BACKOFF[Math.min(attempts, BACKOFF.length - 1)] ?? 0;
    attempts += 1;
    reconnectTimer = setTimeout(() => isWanted() && connect(), Math.max(50, jitterFn(delay)));
  };
  const onOpen = () => {
    if (!isSignedIn()) return;
    openedAt = now();
    changeState("authenticating");
  };
  const keepAlive = () => {
    if (!isSignedIn()) return;
    // Speech isn't cut short for the socket's age. Otherwise an old socket is gone by the checks
    // below, so on a visible page the same tick opens the next.
    if (!speaker.isSpeaking()) closeOlderThan(DICTATION_IDLE_ROTATE_MS);
    if (isDocumentHidden()) return;
    if (state === "ready") socket?.send({ type: "ping", ts: now() });
    else if (!socket && isWanted()) connect();
  };
  const onFrame = (frame: DictationFrame) => {
    if (frame.type !== "ready") return speaker.onFrame(frame);
    hasEverConnected = true;
    attempts = 0;
    changeState("ready");
    clearInterval(pingTimer);
    pingTimer = setInterval(keepAlive, DICTATION_PING_MS);
    // Last, because the speaker sends from here, and send takes nothing before the state is
    // "ready".
    speaker.onReady();
  };

  const onVisibility = () => {
    armIdleTimer();
    if (isDocumentHidden()) return;
    attempts = 0;
    keepAlive();
  };
  const watchPage = () => {
    if (stopWatching) return;
    const watch = new AbortController();
    const { signal } = watch;
    const onStorage = ({ key }: StorageEvent) => {
      // The event comes from other tabs; a null key means that the whole storage was cleared, the
      // token with it.
      if (key === SESSION_TOKEN_KEY || key === null) isSignedIn();
    };
    window.addEventListener("storage", onStorage, { signal });
    document.addEventListener("visibilitychange", onVisibility, { signal });
    const forgetCleaner = registerSessionCacheCleaner(signOut);
    stopWatching = () => {
      watch.abort();
      forgetCleaner();
    };
  };

  /** Answers whether a socket is open or on its way. */
  const connect = (): boolean => {
    const address = isSignedIn() ? getWsUrl(apiBase) : "";
    if (!address) return false;
    if (socket?.address === address) return true;
    closeSocket("endpoint_change");
    clearTimeout(reconnectTimer);
    watchPage();
    identity = getToken();
    openedAt = now();
    try {
      // Handing over getToken itself lets the first frame carry the token as it stands when the
      // socket opens.
      socket = openDictationSocket(address, getToken, createWebSocket, { onOpen, onFrame, onClose });
    } catch {
      // No socket can lead to such an address.
      return false;
    }
    changeState("connecting");
    return true;
  };

  const engage = (base?: string): boolean => {
    apiBase = base ?? apiBase;
    isEngaged = true;
    armIdleTimer();
    if (!speaker.isSpeaking()) closeOlderThan(DICTATION_IDLE_ROTATE_MS);
    return connect();
  };

  return {
    engage,
    armIdleTimer,
    closeOlderThan,
    disconnect: () => rest("manual_disconnect"),
    /** Sends a frame if the House would hear it now. */
    send: (frame: object): boolean => {
      // On false the speaker keeps its start or warmup, and onReady brings it round again.
      if (state === "ready") socket?.send(frame);
      return state === "ready";
    },
    // Doesn't check the state: the speaker holds back what is said before "start" and calls this
    // only afterwards.
    sendPcm: (frame: PcmFrame) => socket?.sendPcm(frame) ?? false,
    onStateChange: (listener: (state: DictationSocketState) => void) => {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
    getState: () => state,
    getSocketAgeMs: socketAge,
    getHasEverConnected: () => hasEverConnected,
  };
}
