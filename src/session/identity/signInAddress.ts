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

/** Takes one-time secrets out of the address bar and the history, and leaves the rest of the address as it is. */
export function stripAuthParamsFromCurrentUrl(
  page: Pick<Window, "location" | "history"> | undefined = globalThis.window,
  names: readonly string[] = ["sso", "sso_code", "magic", "reset"],
): void {
  try {
    if (!page) return;
    const url = new URL(page.location.href);
    for (const name of names) if (url.searchParams.has(name)) url.searchParams.delete(name);
    if (url.hash.includes(`${SSO_VERIFIER_PARAMETER}=`)) {
      const parts = url.hash.slice(1).split("&");
      url.hash = parts.filter((part) => !part.startsWith(`${SSO_VERIFIER_PARAMETER}=`)).join("&");
    }
    if (url.href !== page.location.href) page.history.replaceState(null, "", url);
  } catch {
    // A page whose history can't be replaced keeps its address.
  }
}
