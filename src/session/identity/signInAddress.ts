/** What a portal puts into the address of the portal that it hands a member to. */
export const SSO_VERIFIER_PARAMETER = "zq_pkce";

/** The single sign-on code and its verifier in an address; each is "" when it isn't there. */
export function readSsoParamsFromLocation(address = globalThis.location?.href ?? ""): {
  ssoCode: string;
  fragmentVerifier: string;
} {
  const { searchParams, hash } = new URL(address, "http://localhost");
  const ssoCode = searchParams.get("sso")?.trim() || searchParams.get("sso_code")?.trim() || "";
  const fragmentVerifier = new URLSearchParams(hash.slice(1)).get(SSO_VERIFIER_PARAMETER)?.trim() ?? "";
  return { ssoCode, fragmentVerifier };
}

/** What signs somebody in when it stands in an address's fragment. */
const FRAGMENT_SECRET = new RegExp(`^(token|${SSO_VERIFIER_PARAMETER})=`);

/** Takes whatever signs somebody in out of an address, and leaves the rest of it as it is. */
export function removeAuthParams(address: URL, names: readonly string[] = ["sso", "sso_code", "magic", "reset"]): void {
  for (const name of names) if (address.searchParams.has(name)) address.searchParams.delete(name);
  const parts = address.hash.slice(1).split(/[&#]/);
  const kept = parts.filter((part) => !FRAGMENT_SECRET.test(part));
  if (kept.length < parts.length) address.hash = kept.join("&");
}

/** Takes one-time secrets out of the address bar and the history. */
export function stripAuthParamsFromCurrentUrl(
  page: Pick<Window, "location" | "history"> | undefined = globalThis.window,
  names?: readonly string[],
): void {
  try {
    if (!page) return;
    const url = new URL(page.location.href);
    removeAuthParams(url, names);
    if (url.href !== page.location.href) page.history.replaceState(null, "", url);
  } catch {
    // A page whose history can't be replaced keeps its address.
  }
}
