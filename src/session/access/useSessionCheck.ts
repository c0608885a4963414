import { useCallback, useEffect, useRef, useState } from "react";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { checkIsMobile } from "../../shell/deviceTests";
import { isFramedStandalone, isStandaloneApp } from "../../shell/displayMode";
import { raise } from "../../shell/houseEvents";
import { letPageGo } from "../../shell/leaveReasons";
import { pause } from "../../shell/pause";
import type { PortalName } from "../../shell/portalNames";
import { reloadPage } from "../../shell/startup/reloadPage";
import { useHouseEvent } from "../../shell/useHouseEvent";
import { postToGate } from "../gateMessages";
import { completePortalSsoFromLocation } from "../identity/portalSso";
import { ASK_AGAIN } from "../requests/askHouse";
import { installPortalFetch } from "../requests/portalFetch";
import { asRecord, asText, isGiven, parsedRecord, readReply } from "../requests/replyFields";
import { asId } from "../requests/replyRecords";
import { jsonPost } from "../requests/requestHeaders";
import { fetchWithTimeout, isAuthTimeout } from "../requests/timedRequest";
import { personOf, tokenPerson } from "../seatIdentity";
import { isSeatBlocked } from "../seatSwitchGuard";
import {
  clearStoredSession,
  getStoredToken,
  keepOwnSession,
  type MemberProfile,
  readStoredMember,
  type SessionMe,
  storeMember,
  storeToken,
} from "../sessionStore";
import { handTokenToNextStart, isSentByPortal, offeredToken, receiveToken, settleOffer } from "../tokenHandover";
import { askForMe } from "./askForMe";
import { leaveToGate } from "./leaveToGate";

export const GATE_PROBE_TIMEOUT_MS = 8_000;
/** The first check is made again one and three seconds after it failed. */
const CHECK_AGAIN_AFTER_MS = [1_000, 2_000];

/** What views hear when an expired session has been renewed in place. */
export interface SessionRestoredDetail {
  token: string;
  me: MemberProfile | null;
}

declare module "../../shell/houseEvents" {
  interface HouseEvents {
    "zq:session-restored": SessionRestoredDetail;
    /** The page has begun with a session that had ended, or with none, and the member has signed in. */
    "zorv:session-begun": undefined;
  }
}

/** A link would sign in somebody else in the member's place: waits for their answer. */
export interface SeatOffer {
  present: MemberProfile | null;
  next: MemberProfile;
  answer: (accepted: boolean) => void;
}

export type CheckStage = "checking" | "unreachable" | "access_code" | "ready" | "leaving";

/** Fails on a reply that breaks off or names no role, for it would take the member's name and terms away. */
async function readMe(reply: Response): Promise<SessionMe> {
  const record = asRecord(await reply.json());
  const role = asText(record.role);
  if (!role) throw new Error("The session check was answered without a role");
  return {
    role,
    ref: asId(record.ref),
    name: asText(record.name),
    platform_terms: { required: asRecord(record.platform_terms).required === true },
  };
}

interface SessionCheck {
  status: number;
  me?: SessionMe;
}

/** Whether the House itself has refused the session: whatever stands before it answers with pages of its own. */
async function isRefused(reply: Response): Promise<boolean> {
  if (reply.status === 401) return true;
  if (reply.status >= 500 || ASK_AGAIN.includes(reply.status)) return false;
  return isGiven(parsedRecord(await reply.text()).detail);
}

async function checkOnce(token: string): Promise<SessionCheck> {
  const reply = await askForMe.ask(token);
  if (reply.ok) return { status: reply.status, me: await readMe(reply) };
  if (await isRefused(reply)) return { status: reply.status };
  throw new Error(`The session check was answered with ${reply.status}`);
}

/** Who the session belongs to. A House that fails for a moment is asked again, for its members would be signed out. */
async function checkSession(token: string): Promise<SessionCheck> {
  for (const wait of CHECK_AGAIN_AFTER_MS) {
    try {
      return await checkOnce(token);
    } catch (failure) {
      // The member has waited long enough.
      if (isAuthTimeout(failure)) throw failure;
    }
    await pause(wait);
  }
  return checkOnce(token);
}

/** Whether the back end admits members without an access code; keeps the session that it may then hand out. */
async function probeOpenGate(): Promise<boolean> {
  try {
    const reply = await fetchWithTimeout(`${API_BASE_URL}/auth/login`, jsonPost({ code: "" }), GATE_PROBE_TIMEOUT_MS);
    const answer = await readReply(reply);
    if (!reply.ok || answer.gate !== "disabled") return false;
    const token = asText(answer.token);
    if (token) storeToken(token);
    return true;
  } catch {
    return false;
  }
}

/** Checks the stored session once, and keeps track of it for as long as the page lives. */
export function useSessionCheck(portal: PortalName, admits: readonly string[]) {
  const [state, setState] = useState<CheckStage>("checking");
  const [expired, setExpired] = useState(false);
  const [termsRequired, setTermsRequired] = useState(false);
  const [me, setMe] = useState<SessionMe | null>(null);
  const [offer, setOffer] = useState<SeatOffer | null>(null);
  /** The member has left in another window: what listens to them, plays to them or shows their things goes. */
  const [isBlocked, setBlocked] = useState(isSeatBlocked);
  /** Whose terminal this page has shown. It still holds much of what they had open, also once they have signed out. */
  const shownTo = useRef("");
  const mounted = useRef(true);
  const stateNow = useRef(state);
  useEffect(() => {
    stateNow.current = state;
  });

  const keepMe = useCallback((answer: SessionMe) => {
    storeMember({ role: answer.role, ref: answer.ref, name: answer.name });
    shownTo.current = personOf(getStoredToken(), answer);
    if (!mounted.current) return;
    setMe(answer);
    setTermsRequired(answer.platform_terms?.required === true);
  }, []);

  /** Reads the member again; nothing changes when that fails. */
  const refreshSessionMe = useCallback(
    async (given?: string): Promise<SessionMe | null> => {
      const token = given?.trim() || getStoredToken();
      if (!token) return null;
      try {
        const reply = await askForMe.ask(token);
        // Another sign-in may have replaced the session meanwhile; its own refresh tells who is here now.
        if (!reply.ok || getStoredToken() !== token) return null;
        const answer = await readMe(reply);
        keepMe(answer);
        return answer;
      } catch {
        return null;
      }
    },
    [keepMe],
  );

  const turnAway = useCallback((installedOrMobile: boolean) => {
    if (!mounted.current) return;
    if (installedOrMobile) {
      clearStoredSession();
      setState("access_code");
    } else {
      setState("leaving");
      leaveToGate();
    }
  }, []);

  /** Asks before a link changes seats. A session that can't be used here, or is the member's own, isn't worth it. */
  const settleLink = useCallback(async () => {
    const token = offeredToken();
    if (!token) return;
    const { me: next } = await checkSession(token);
    const person = tokenPerson(token);
    const isWanted =
      next?.role !== undefined &&
      admits.includes(next.role) &&
      ((person !== "" && person === tokenPerson(getStoredToken())) ||
        (await new Promise<boolean>((answer) => setOffer({ present: readStoredMember(), next, answer }))));
    settleOffer(isWanted);
    setOffer(null);
    // That may have been said of the session that was here; the next check tells how the one that stays stands.
    setExpired(false);
  }, [admits]);

  const check = useCallback(async () => {
    const installedOrMobile = isStandaloneApp() || checkIsMobile();
    try {
      const handedOver = await completePortalSsoFromLocation(API_BASE_URL, portal);
      if (handedOver?.token) receiveToken(handedOver.token, handedOver.isOwn || isSentByPortal());
    } catch {
      // A hand-over that fails leaves whatever session was here.
    }

    if (!getStoredToken() && !(await probeOpenGate())) {
      turnAway(installedOrMobile);
      return;
    }
    if (!getStoredToken()) {
      setState("ready");
      return;
    }
    try {
      await settleLink();
      const { status, me: answer } = await checkSession(getStoredToken());
      if (status === 401) {
        setState("checking");
        setExpired(true);
      } else if (answer?.role && admits.includes(answer.role)) {
        keepMe(answer);
        setState("ready");
        // A refused link's session, or another desk's, would come back with the next start of the gate around this page.
        if (isFramedStandalone()) {
          postToGate({ type: "zq:standalone-token-refresh", portal, token: getStoredToken() });
        }
      } else turnAway(installedOrMobile);
    } catch {
      // A House that doesn't answer has refused nobody.
      setState("unreachable");
    }
  }, [keepMe, turnAway, settleLink, portal, admits]);

  useEffect(() => {
    mounted.current = true;
    installPortalFetch();
    void check();
    return () => {
      mounted.current = false;
    };
  }, [check]);

  useHouseEvent("zorv:member-left", () => setBlocked(isSeatBlocked()));
  useHouseEvent("zq:session-expired", () => setExpired(true));
  useHouseEvent("zq:terms-required", () => {
    setTermsRequired(true);
    void refreshSessionMe();
  });

  const switchToAccessCode = useCallback(() => {
    clearStoredSession();
    setExpired(false);
    setTermsRequired(false);
    setMe(null);
    setState("access_code");
  }, []);

  const adoptSignIn = useCallback(
    async (token: string, member: MemberProfile | null) => {
      const former = getStoredToken();
      const previous = personOf(former, readStoredMember()) || shownTo.current;
      const next = personOf(token, member);
      let outlastsPage = true;
      if (token) outlastsPage = storeToken(token);
      else clearStoredSession();
      if (member) storeMember(member);
      if (previous && next && previous !== next) {
        if (!outlastsPage) handTokenToNextStart(token);
        // Until a slow line has brought the next page, this one still sends.
        keepOwnSession(former);
        raise("zorv:member-left");
        letPageGo();
        reloadPage();
        return;
      }
      setExpired(false);
      await refreshSessionMe(token);
      if (stateNow.current === "checking" || stateNow.current === "access_code") {
        setState("ready");
        raise("zorv:session-begun");
      } else raise("zq:session-restored", { token, me: member });
    },
    [refreshSessionMe],
  );

  /** Reads the member again after the terms were accepted, and opens the terminal only when the House agrees. */
  const confirmTerms = useCallback(async (): Promise<SessionMe> => {
    const answer = await refreshSessionMe();
    if (!answer) {
      throw new Error(
        "Terms accepted, but your Desk session could not be refreshed. Please click Accept & Continue again or reload.",
      );
    }
    if (answer.platform_terms?.required) {
      throw new Error("Terms acceptance is still pending verification. Please try again.");
    }
    setTermsRequired(false);
    return answer;
  }, [refreshSessionMe]);

  const stage = isBlocked ? "leaving" : state;
  return { state: stage, expired, termsRequired, me, offer, check, adoptSignIn, switchToAccessCode, confirmTerms };
}
