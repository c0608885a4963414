import { safeExternalUrl } from "../../shell/links/externalAddress";

const MAX_ADDRESS_LENGTH = 2048;

/** An IPv6 address in brackets, an IPv4 address, or a name that only a private network knows. */
const NO_PUBLIC_NAME = /^\[|^[\d.]+$|^[^.]*\.?$/;

/**
 * The address as a browser would write it, or null when nothing from it may be linked or loaded: only https addresses
 * of named hosts on the public web are accepted.
 */
export function safeHttpsUrl(value: unknown): string | null {
  const address = safeExternalUrl(value, { allowHttp: false });
  if (address === null || String(value).trim().length > MAX_ADDRESS_LENGTH) return null;
  return NO_PUBLIC_NAME.test(new URL(address).hostname) ? null : address;
}

/** The site of an address, as members know it: "news.example". */
export function hostLabel(address: string): string {
  return URL.canParse(address) ? new URL(address).hostname.replace(/^www\./, "") : "";
}
