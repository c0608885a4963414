import { isRecord, parsedJson } from "../src/session/requests/replyFields";
import { readDeploymentSettings } from "../src/shell/deploymentSettings";

const isAddress = (text: string) => /^(https?|itms-apps):\/\/[^/]/.test(text) && URL.canParse(text);
const isPath = (text: string) => /^\/(?!\/)/.test(text);
const isStunServer = (text: string) => /^stuns?:([^\s/:]+|\[[^\s\]]+\])(:\d+)?$/.test(text);
/** As browsers write it, for that is what pages compare it with. */
const isHost = (text: string) => /^[a-z\d-]+(\.[a-z\d-]+)*$/.test(text);

const ADDRESS = 'an address with its scheme, such as "https://house.example"';

/** What a setting must be, by how its name ends. The first that fits counts. */
const kinds: [end: RegExp, what: string, isRight: (text: string) => boolean][] = [
  [/_(GATE|CLIENT|DESK|BROKER|CAPITAL|SITE|STORE)_URL$/, ADDRESS, isAddress],
  [/_URL$/, `${ADDRESS}, or a path, such as "/api"`, (text) => isAddress(text) || isPath(text)],
  [/_(DOMAIN|HOST)$/, 'a host alone, such as "house.example"', isHost],
  [/_DOMAINS$/, 'hosts alone, such as "house.example,homes.example"', (text) => text.split(/[\s,]+/).every(isHost)],
  [/_STUN_SERVER$/, 'an address with its "stun:", such as "stun:stun.house.example:3478"', isStunServer],
  [/_CONFIG$/, "a record in JSON", (text) => isRecord(parsedJson(text))],
];

/** A sentence on each setting of a deployment that isn't what its name says, or that nothing reads. */
export function wrongSettings(given: Record<string, string>): string[] {
  const known = new Set<string>();
  const listen = (values: Record<string, string>, name: string) => {
    known.add(name);
    return values[name];
  };
  readDeploymentSettings(new Proxy(given, { get: listen }));
  return Object.entries(given).flatMap(([name, value]) => {
    if (!known.has(name)) return `${name} is no setting of this build; the README lists them.`;
    const [, what, isRight] = kinds.find(([end]) => end.test(name)) ?? [];
    return !value.trim() || !isRight || isRight(value.trim()) ? [] : `${name} must be ${what}.`;
  });
}
