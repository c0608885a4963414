/*
 * Brings whatever a reply gives as a plot's flags into one shape: code, label, tone and message.
 * The list is first dug out of its text or wrapping record and rid of empty items; then each item
 * is read on its own, and what it leaves out is filled in from the table of known codes. A code
 * that the table lacks still gets through, under its own words.
 */
import { asList, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { coerceList, coerceRecord, displayValue } from "./looseValues";

/** Something about a plot that whoever develops it must know. */
export interface DevelopmentFlag {
  code: string;
  label: string;
  tone: "red" | "amber";
  message: string;
}

type KnownFlag = Pick<DevelopmentFlag, "label" | "tone"> & { description: string };

/** The House decides which flags a plot carries; here they are named and coloured. */
export const LAND_DEVELOPMENT_FLAGS: Readonly<Record<string, KnownFlag>> = {
  FAR_GFA_MISMATCH: {
    label: "FAR / GFA MISMATCH",
    tone: "amber",
    description: "Stated GFA diverges from Plot Area × FAR tolerance.",
  },
  PERMIT_EXPIRED: {
    label: "PERMIT EXPIRED",
    tone: "red",
    description: "Construction permit expiry date has passed.",
  },
  MISSING_PERMIT_DOCUMENT: {
    label: "MISSING PERMIT DOCUMENT",
    tone: "amber",
    description: "Primary construction permit / affection plan evidence not yet linked.",
  },
  NO_AUTHORITATIVE_COMPS: {
    label: "NO AUTHORITATIVE COMPS",
    tone: "amber",
    description: "Exit PSF relies on stated assumption rather than verified DLD/ADREC comparables.",
  },
};

/**
 * Checked before the table's tone, so an item can raise an amber flag to red, but an item that
 * says "amber" can't tone down a known red one.
 */
const isGrave = ({ severity, tone }: ReplyRecord) => severity === "critical" || severity === "error" || tone === "red";

function readFlag(item: unknown): DevelopmentFlag {
  const given = isRecord(item) ? item : { code: item };
  const code = displayValue(given.code || given.flag || given.id || "FLAG");
  // A plain lookup would also find what the table inherits, for a code such as "constructor".
  const known = Object.hasOwn(LAND_DEVELOPMENT_FLAGS, code) ? LAND_DEVELOPMENT_FLAGS[code] : undefined;
  return {
    code,
    label: displayValue(given.label || known?.label || code.replaceAll("_", " "), code),
    tone: isGrave(given) ? "red" : (known?.tone ?? "amber"),
    message: displayValue(given.message || given.detail || known?.description, ""),
  };
}

/** A plot's flags, which arrive as codes, as records, or as a record that holds them. */
export function normalizeDevelopmentFlags(given: unknown): DevelopmentFlag[] {
  // The record has to be tried first: coerceList would keep a record's JSON text whole, as one
  // single flag.
  const flags = typeof given === "string" ? (coerceRecord(given) ?? coerceList(given)) : given;
  return asList(isRecord(flags) ? flags.flags : flags)
    .filter(Boolean)
    .map(readFlag);
}
