import { useEffectEvent, useLayoutEffect, useState } from "react";
import { useSingleAction } from "../../ui/timing/useSingleAction";
import { authFailureText } from "../identity/authRequest";
import type { SeatChoice, SignInResult } from "../identity/identityRecords";
import { authenticateWithPasskey } from "../identity/passkeys";
import {
  completeAccountRecovery,
  loginWithPassword,
  startAccountRecovery,
  startEmailAuth,
  verifyEmailAuth,
  verifyMfaChallenge,
} from "../identity/signInCalls";
import { asRecord } from "../requests/replyFields";
import { enterDesk, nextStep, openingState, type SeatSelectionContext, type SignInState } from "./signInSteps";

export interface SignInInputs {
  apiBase?: string;
  /** The portal that the member is on the way to. */
  portalHint?: string;
  /** Gets the reply that carries the session. The controls stay busy until what it answers has settled. */
  onAuthenticated?: (result: SignInResult) => unknown;
  /** From a mailed sign-in link; it is tried once, as soon as the controls are shown. */
  initialMagicToken?: string;
  /** From a reset link; the controls then open where a recovery is completed. */
  initialResetToken?: string;
}

/** A cancelled prompt and one that ran out of time fail alike, in words that differ from browser to browser. */
function passkeyFailure(failure: unknown): unknown {
  const dismissed = asRecord(failure).name === "NotAllowedError";
  return dismissed ? new Error("Passkey verification was cancelled or timed out.") : failure;
}

export type SignInFlow = ReturnType<typeof useSignInFlow>;

/** Everything that the sign-in controls know and do. Its views only show it. */
export function useSignInFlow({
  apiBase = "",
  portalHint = "",
  onAuthenticated,
  initialMagicToken = "",
  initialResetToken = "",
}: SignInInputs) {
  const [state, setState] = useState(() => openingState(initialResetToken));
  const [run, busy] = useSingleAction();
  const { password, newPassword, resetToken, trustDevice } = state;
  const email = state.email.trim();
  const recoveryCode = state.recoveryCode.trim();

  const update = (change: Partial<SignInState>) => setState((now) => ({ ...now, ...change }));

  const attempt = (otherwise: string, action: () => Promise<void>, start?: Partial<SignInState>) =>
    run(async () => {
      update({ error: "", ...start });
      try {
        await action();
      } catch (failure) {
        update({ error: authFailureText(failure, otherwise) });
      }
    });

  const proceed = async (reply: SignInResult, context: SeatSelectionContext = {}) => {
    const step = nextStep(reply, context);
    if (step) return update(step);
    if (!reply.token) return;
    update({ seats: null, challengeId: "", status: "" });
    await onAuthenticated?.(reply);
  };

  const openMailedLink = useEffectEvent(() => {
    if (!initialMagicToken) return;
    const open = async () => {
      const reply = await verifyEmailAuth(apiBase, { magicToken: initialMagicToken, portalHint }).finally(() =>
        update({ status: "" }),
      );
      await proceed(reply, { kind: "email" });
    };
    void attempt("Sign-in link expired or already used.", open, {
      status: "Verifying one-time Zorv Qent sign-in link…",
    });
  });
  // Before the first paint, so that the controls open busy.
  useLayoutEffect(() => openMailedLink(), []);

  const canSendCode = email !== "" && !busy;
  const canVerifyCode = state.emailCode.trim() !== "" && !busy;
  const canSignIn = email !== "" && password !== "" && !busy;
  const canVerifyTwoFactor = state.twoFactorCode.trim() !== "" && !busy;

  return {
    ...state,
    busy,
    canSendCode,
    canVerifyCode,
    canSignIn,
    canVerifyTwoFactor,
    update,

    /** Opens a panel, or closes it when it is open. */
    togglePanel: (panel: "email" | "password") =>
      update({ panel: state.panel === panel ? null : panel, error: "", status: "" }),

    signInWithPasskey: () =>
      attempt(
        "Could not verify passkey.",
        async () => {
          const proof = { email: state.email, portalHint, trustDevice };
          const reply = await authenticateWithPasskey(apiBase, proof).catch((failure: unknown) => {
            throw passkeyFailure(failure);
          });
          await proceed(reply);
        },
        { status: "" },
      ),

    sendEmailCode: () => {
      if (!canSendCode) return;
      const send = async () => {
        await startEmailAuth(apiBase, { email, portalHint, emailCodeTicket: state.emailCodeTicket });
        update({
          codeSent: true,
          status:
            "If an active Zorv Qent seat matches this address, a 6-digit code and single-use sign-in link have been dispatched.",
        });
      };
      void attempt("Unable to dispatch verification code.", send, { status: "" });
    },

    verifyEmailCode: () => {
      if (!canVerifyCode) return;
      void attempt("Invalid or expired verification code.", async () => {
        const otp = state.emailCode.trim();
        const reply = await verifyEmailAuth(apiBase, { email, otp, portalHint, trustDevice });
        await proceed(reply, { kind: "email", email });
      });
    },

    signInWithPassword: () => {
      if (!canSignIn) return;
      const signIn = async () => {
        const reply = await loginWithPassword(apiBase, { email, password, portalHint, trustDevice });
        await proceed(reply, { kind: "password", email, password });
      };
      void attempt("Invalid email or password.", signIn, { status: "" });
    },

    chooseDesk: ({ account_id: accountId }: SeatChoice) =>
      attempt("Could not open selected seat.", async () => {
        const { context } = state;
        await proceed(await enterDesk(apiBase, context, { accountId, portalHint, trustDevice }), context);
      }),

    verifyTwoFactor: () => {
      if (!canVerifyTwoFactor) return;
      void attempt("Invalid two-factor authentication code.", async () => {
        const code = state.twoFactorCode.trim();
        await proceed(await verifyMfaChallenge(apiBase, { mfaChallengeId: state.challengeId, code }));
      });
    },

    startRecovery: () => {
      if (!canSendCode) return;
      void attempt("Could not start credential recovery.", async () => {
        await startAccountRecovery(apiBase, { email });
        update({
          recoveryStarted: true,
          status: "If an active seat matches this address, a 15-minute recovery code has been sent.",
        });
      });
    },

    completeRecovery: () => {
      if (!resetToken && (!email || !recoveryCode)) return;
      void attempt("Recovery verification failed.", async () => {
        const proof = { email, recoveryCode, resetToken, newPassword };
        const reply = await completeAccountRecovery(apiBase, { ...proof, trustDevice });
        const session = reply.session?.token ? reply.session : reply;
        if (session.token || reply.requires_seat_choice || reply.requires_mfa) {
          await proceed(session, { kind: "recovery", ...proof });
          return;
        }
        update({
          panel: "password",
          // The code and the link are used up; the next recovery starts from the beginning.
          recoveryStarted: false,
          recoveryCode: "",
          resetToken: "",
          newPassword: "",
          status: "Credentials rotated and active sessions revoked. You may now sign in.",
        });
      });
    },
  };
}
