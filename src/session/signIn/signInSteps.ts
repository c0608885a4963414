import type { SeatChoice, SignInResult } from "../identity/identityRecords";
import { completeAccountRecovery, loginWithPassword, verifyEmailAuth } from "../identity/signInCalls";

/** The proof that led to a choice of desks. It is sent again with the chosen one, and kept nowhere else. */
export interface SeatSelectionContext {
  kind?: "password" | "recovery" | "email";
  email?: string;
  password?: string;
  recoveryCode?: string;
  resetToken?: string;
  newPassword?: string;
  seatSelectorToken?: string;
}

export interface SignInState {
  panel: "email" | "password" | "recovery" | null;
  /** One field for every panel, so that a member types it once. */
  email: string;
  emailCode: string;
  password: string;
  recoveryCode: string;
  newPassword: string;
  twoFactorCode: string;
  trustDevice: boolean;
  codeSent: boolean;
  /** Ties the next mailed code to the password sign-in that asked for it. */
  emailCodeTicket: string;
  recoveryStarted: boolean;
  resetToken: string;
  /** Set while the House waits for a two-factor code. */
  challengeId: string;
  /** Set while the member has a desk to choose. */
  seats: SeatChoice[] | null;
  context: SeatSelectionContext;
  status: string;
  error: string;
}

export const openingState = (resetToken: string): SignInState => ({
  panel: resetToken ? "recovery" : null,
  email: "",
  emailCode: "",
  password: "",
  recoveryCode: "",
  newPassword: "",
  twoFactorCode: "",
  trustDevice: false,
  codeSent: false,
  emailCodeTicket: "",
  recoveryStarted: resetToken !== "",
  resetToken,
  challengeId: "",
  seats: null,
  context: {},
  status: "",
  error: "",
});

/** The face that a reply asks for before the House opens a session, or undefined when it asks for nothing more. */
export function nextStep(reply: SignInResult, context: SeatSelectionContext): Partial<SignInState> | undefined {
  if (reply.requires_seat_choice && reply.seats?.length) {
    return {
      seats: reply.seats,
      context: { ...context, seatSelectorToken: reply.seat_selection_token },
      challengeId: "",
      status: "Select the Zorv Qent desk you wish to enter.",
    };
  }
  if (reply.requires_email_code) {
    return {
      panel: "email",
      codeSent: false,
      emailCode: "",
      emailCodeTicket: reply.email_code_ticket ?? "",
      seats: null,
      challengeId: "",
      status:
        reply.message ??
        "For your security, password sign-in for this address is paused. Continue with an email code or a passkey.",
    };
  }
  if (reply.requires_mfa && reply.mfa_challenge_id) {
    return {
      challengeId: reply.mfa_challenge_id,
      twoFactorCode: "",
      seats: null,
      status: "Enter your 6-digit authenticator code or backup recovery code.",
    };
  }
  return undefined;
}

export function enterDesk(
  apiBase: string,
  { kind, email = "", password = "", recoveryCode, resetToken, newPassword, seatSelectorToken }: SeatSelectionContext,
  desk: { accountId: string; portalHint: string; trustDevice: boolean },
): Promise<SignInResult> {
  if (kind === "password") return loginWithPassword(apiBase, { email, password, ...desk });
  if (kind !== "recovery") return verifyEmailAuth(apiBase, { seatSelectorToken, ...desk });
  const { accountId, trustDevice } = desk;
  return completeAccountRecovery(apiBase, { email, recoveryCode, resetToken, newPassword, accountId, trustDevice });
}
