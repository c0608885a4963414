import { type FormEvent, useState } from "react";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { useSingleAction } from "../../ui/timing/useSingleAction";
import { readSignInResult, type SignInResult } from "../identity/identityRecords";
import { jsonPost } from "../requests/requestHeaders";
import { fetchWithTimeout, isAuthTimeout } from "../requests/timedRequest";
import { type AdoptSignIn, handleSignInReply } from "./signInReply";

/** Signs in with an access code and answers what went wrong, "" when nothing did. */
async function signInWithCode(code: string, adopt: AdoptSignIn, admits?: readonly string[]): Promise<string> {
  let answer: SignInResult;
  try {
    const reply = await fetchWithTimeout(`${API_BASE_URL}/auth/login`, jsonPost({ code }));
    if (reply.status === 401) return "Invalid access code.";
    if (!reply.ok) return "Authentication service temporarily unavailable — please try again.";
    answer = readSignInResult(await reply.json());
  } catch (failure) {
    return isAuthTimeout(failure)
      ? "Verification timed out — please try again."
      : "Unable to connect to authentication service.";
  }
  return handleSignInReply(answer, adopt, admits);
}

/** The access-code form that the entry screen and the re-authentication dialog share. */
export function useAccessCode(adopt: AdoptSignIn, admits?: readonly string[]) {
  const [code, setCode] = useState("");
  const [error, setError] = useState("");
  const [run, busy] = useSingleAction();
  const trimmed = code.trim();

  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (!trimmed) return;
    void run(async () => {
      setError("");
      setError(await signInWithCode(trimmed, adopt, admits));
    });
  };
  return { code, setCode, error, setError, busy, canSubmit: trimmed !== "" && !busy, submit };
}

export type AccessCodeEntry = ReturnType<typeof useAccessCode>;
