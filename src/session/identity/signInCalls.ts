import { authRequest, uniformSignInError } from "./authRequest";
import { getOrCreateClientDeviceId } from "./clientDeviceId";
import { readSignInResult, type SignInResult } from "./identityRecords";

// JSON leaves an undefined member out: `text || undefined` sends a field only when it says something.

export interface EmailStart {
  email: string;
  portalHint?: string;
  /** "both" mails a code and a link. */
  mode?: string;
  /** From a password sign-in that the House answered with a call for an e-mail code. */
  emailCodeTicket?: string;
}

export async function startEmailAuth(
  apiBase: string,
  { email, portalHint, mode = "both", emailCodeTicket }: EmailStart,
): Promise<void> {
  await authRequest(apiBase, "/auth/email/start", {
    method: "POST",
    body: {
      email,
      portal_hint: portalHint || undefined,
      mode,
      email_code_ticket: emailCodeTicket || undefined,
    },
  });
}

export interface EmailProof {
  email?: string;
  otp?: string;
  magicToken?: string;
  seatSelectorToken?: string;
  accountId?: string;
  portalHint?: string;
  trustDevice?: boolean;
}

/** Signs in with a mailed code or link, or opens the desk chosen after one. */
export async function verifyEmailAuth(apiBase: string, proof: EmailProof): Promise<SignInResult> {
  const reply = await authRequest(apiBase, "/auth/email/verify", {
    method: "POST",
    body: {
      email: proof.email || undefined,
      otp: proof.otp || undefined,
      magic_token: proof.magicToken || undefined,
      seat_selector_token: proof.seatSelectorToken || undefined,
      account_id: proof.accountId || undefined,
      portal_hint: proof.portalHint || undefined,
      trust_device: proof.trustDevice ?? false,
      device_id: getOrCreateClientDeviceId() || undefined,
    },
  });
  return readSignInResult(reply);
}

export interface PasswordProof {
  email: string;
  password: string;
  accountId?: string;
  portalHint?: string;
  trustDevice?: boolean;
}

export async function loginWithPassword(apiBase: string, proof: PasswordProof): Promise<SignInResult> {
  try {
    const reply = await authRequest(apiBase, "/auth/password/login", {
      method: "POST",
      body: {
        email: proof.email,
        password: proof.password,
        account_id: proof.accountId || undefined,
        portal_hint: proof.portalHint || undefined,
        trust_device: proof.trustDevice ?? false,
        device_id: getOrCreateClientDeviceId() || undefined,
      },
    });
    return readSignInResult(reply);
  } catch (failure) {
    throw uniformSignInError(failure);
  }
}

export async function startAccountRecovery(apiBase: string, { email }: { email: string }): Promise<void> {
  await authRequest(apiBase, "/auth/recovery/start", { method: "POST", body: { email } });
}

export interface RecoveryProof {
  email?: string;
  recoveryCode?: string;
  resetToken?: string;
  newPassword?: string;
  accountId?: string;
  issueSession?: boolean;
  trustDevice?: boolean;
}

export async function completeAccountRecovery(apiBase: string, proof: RecoveryProof): Promise<SignInResult> {
  const reply = await authRequest(apiBase, "/auth/recovery/complete", {
    method: "POST",
    body: {
      email: proof.email || undefined,
      recovery_code: proof.recoveryCode || undefined,
      reset_token: proof.resetToken || undefined,
      new_password: proof.newPassword || undefined,
      account_id: proof.accountId || undefined,
      issue_session: proof.issueSession ?? true,
      trust_device: proof.trustDevice ?? false,
      device_id: getOrCreateClientDeviceId() || undefined,
    },
  });
  return readSignInResult(reply);
}

export async function verifyMfaChallenge(
  apiBase: string,
  { mfaChallengeId, code }: { mfaChallengeId: string; code: string },
): Promise<SignInResult> {
  const reply = await authRequest(apiBase, "/auth/mfa/verify", {
    method: "POST",
    body: { mfa_challenge_id: mfaChallengeId, code },
  });
  return readSignInResult(reply);
}
