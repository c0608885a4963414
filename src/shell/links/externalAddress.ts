/** Schemes that are refused whatever else is allowed. */
export const UNSAFE_URL_PROTOCOLS: readonly string[] = [
  "javascript:",
  "data:",
  "file:",
  "vbscript:",
  "blob:",
  "about:",
];

const LOCAL_HOSTS = ["", "localhost", "0.0.0.0", "127.0.0.1", "[::1]", "::1", "[::]", "::"];
const LOCAL_ENDINGS = [".local", ".localhost", ".internal", ".localdomain", ".intranet", ".lan", ".home", ".corp"];

/** A number of an IPv4 address, without leading zeros. */
const IPV4_OCTET_RE = /(25[0-5]|2[0-4]\d|1\d\d|[1-9]?\d)/;
const DOTTED_IPV4 = new RegExp(`^${Array(4).fill(IPV4_OCTET_RE.source).join("\\.")}$`);
const IPV4_IN_IPV6 = /^::(?:ffff:)?([\da-f]{1,4}):([\da-f]{1,4})$/;
const LOCAL_IPV6 = /^(?:$|::1?$|fe[89ab][\da-f]*:|f[cdf][\da-f]{0,2}:)/;

/** Whether an IPv4 address, given as its four numbers, is private, local or kept for documentation. */
export function isPrivateIPv4(a: number, b: number, c: number, d: number): boolean {
  return (
    a === 0 ||
    a === 10 ||
    (a === 100 && b >= 64 && b <= 127) ||
    a === 127 ||
    (a === 169 && b === 254) ||
    (a === 172 && b >= 16 && b <= 31) ||
    (a === 192 && b === 0 && c === 2) ||
    (a === 192 && b === 168) ||
    (a === 198 && b === 51 && c === 100) ||
    (a === 203 && b === 0 && c === 113) ||
    (a === 255 && b === 255 && c === 255 && d === 255)
  );
}

function isPrivateDottedIPv4(text: string): boolean {
  const [, a, b, c, d] = (DOTTED_IPV4.exec(text) ?? []).map(Number);
  return a !== undefined && b !== undefined && c !== undefined && d !== undefined && isPrivateIPv4(a, b, c, d);
}

function isPrivateIPv6(address: string): boolean {
  if (LOCAL_IPV6.test(address)) return true;
  const [, high, low] = (IPV4_IN_IPV6.exec(address) ?? []).map((group) => Number.parseInt(group, 16));
  if (high !== undefined && low !== undefined) return isPrivateIPv4(high >> 8, high & 255, low >> 8, low & 255);
  return isPrivateDottedIPv4(address.replace(/^::(?:ffff:)?/, ""));
}

/** Whether a host lies on this machine or in a private network, where a link from outside has no business. */
export function isPrivateOrLocalHost(given: string): boolean {
  const host = given.trim().toLowerCase().replace(/\.+$/, "");
  if (LOCAL_HOSTS.includes(host) || LOCAL_ENDINGS.some((ending) => host.endsWith(ending))) return true;
  const bracketed = /^\[(.*)\]$/.exec(host)?.[1];
  return bracketed === undefined ? isPrivateDottedIPv4(host) : isPrivateIPv6(bracketed);
}

const hostOf = (address: string) => {
  const { protocol, hostname } = URL.canParse(address) ? new URL(address) : {};
  return protocol === "https:" || protocol === "http:" ? (hostname ?? "") : "";
};

const isWithin = (host: string, other: string) => host === other || host.endsWith(`.${other}`);

/** What stands behind a host in an address, and may hold any sign and name. */
const PATH = /(\.[\p{L}\p{M}\p{N}-]+(?::\d*)?)[/?#]\S*/gu;

/** What Unicode lists as looking like a full stop. Two of them are Arabic zeros. */
const LIKE_DOT = /[\u0660\u06f0\u0701\u0702\u2024\ua4f8\ua60e\u{10a50}\u{1d16d}]/gu;

/** The hosts in a text, whether in an address or bare; "report.pdf" looks like one. */
function namedHosts(text: string): string[] {
  const names = text.replace(PATH, "$1").split(/[^\p{L}\p{M}\p{N}.。-]+/u);
  return names
    .map((name) => name.split(/[.。]/).filter(Boolean))
    .filter((labels) => labels.length > 1 && /^\p{L}[\p{L}\p{M}\p{N}-]+$/u.test(labels.at(-1) ?? ""))
    .map((labels) => hostOf(`https://${labels.join(".")}`));
}

/** Where a link leads to if its words name another host, else "". A host and one below it are the same. */
export function disguisedHost(words: string, address: string): string {
  const host = hostOf(address);
  // Marks without width, and dots of other scripts, would part a name that looks whole.
  const shown = words
    .normalize("NFKC")
    .replace(/\p{Cf}/gu, "")
    .replace(LIKE_DOT, ".");
  return namedHosts(shown).some((named) => !isWithin(host, named) && !isWithin(named, host)) ? host : "";
}

/** The address as a browser would write it, or null when it may not be opened. */
export function safeExternalUrl(value: unknown, { allowHttp = true }: { allowHttp?: boolean } = {}): string | null {
  if (typeof value !== "string") return null;
  const text = value.trim();
  // The parser would drop some control characters in silence, and so open another address than the one shown.
  if (/\p{Cc}/u.test(text)) return null;
  let address: URL;
  try {
    address = new URL(text);
  } catch {
    return null;
  }
  const { protocol, username, password, hostname } = address;
  if (UNSAFE_URL_PROTOCOLS.includes(protocol)) return null;
  if (protocol !== "https:" && !(protocol === "http:" && allowHttp)) return null;
  if (username || password || isPrivateOrLocalHost(hostname)) return null;
  return address.href;
}
