import type { SignInResult } from "../session/identity/identityRecords";
import { firstScreen, type GateAddress, type GateScreen } from "./gateAddress";
import type { PortalHandover, StandalonePortalSession } from "./handover/standalonePortalSession";

export interface GateState {
  screen: GateScreen;
  /** The screen that "Retry" opens again after the House couldn't be reached. */
  retry: GateScreen;
  /** A claimed access code, waiting for the member to enter with it. */
  code: string;
  /** The member left by declining the platform terms, and is told so. */
  declined: boolean;
  /** Mailed sign-in and reset links work once, so they count only for the screen that the address opened. */
  magic: string;
  reset: string;
  /** Whom the House has let in; greeted in place of the screen until the portal opens. */
  admitted: SignInResult | null;
  /** The portal in the gate's own window, in place of every screen. */
  portal: StandalonePortalSession | null;
}

export type GateEvent =
  | { type: "go"; screen: GateScreen }
  | { type: "unreachable" }
  | { type: "codeClaimed"; code: string }
  | { type: "admitted"; member: SignInResult }
  | { type: "portalOpened"; handover: PortalHandover }
  | { type: "portalLeft"; declined: boolean }
  /** The browser shows the page as it was left. */
  | { type: "shownAgain" };

export function openGate(address: GateAddress, portal: StandalonePortalSession | null): GateState {
  const { magic, reset, declined } = address;
  return { screen: firstScreen(address), retry: "enter", code: "", declined, magic, reset, admitted: null, portal };
}

export function nextGateState(state: GateState, event: GateEvent): GateState {
  const spent = { magic: "", reset: "" };
  switch (event.type) {
    case "go":
      return { ...state, ...spent, screen: event.screen, admitted: null };
    case "unreachable":
      return { ...state, screen: "unreachable", retry: state.screen };
    case "codeClaimed":
      return { ...state, screen: "enter", code: event.code };
    case "admitted":
      // A reply to someone who has turned away meanwhile takes them nowhere.
      return state.screen === "enter" ? { ...state, admitted: event.member } : state;
    case "portalOpened":
      return {
        ...state,
        declined: false,
        admitted: null,
        portal: { ...event.handover, nonce: (state.portal?.nonce ?? 0) + 1 },
      };
    case "portalLeft":
      return { ...state, ...spent, screen: "enter", code: "", declined: event.declined, admitted: null, portal: null };
    case "shownAgain":
      // Nothing takes the greeted member on any more: they have been to their portal and came back.
      return state.admitted ? nextGateState(state, { type: "portalLeft", declined: false }) : state;
  }
}
