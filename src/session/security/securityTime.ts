const shortTime = new Intl.DateTimeFormat(undefined, {
  month: "short",
  day: "2-digit",
  hour: "2-digit",
  minute: "2-digit",
});

/** A moment in the member's own locale and time zone; a text that is none stands as it came. */
export function securityTime(value: string): string {
  if (!value) return "—";
  const time = new Date(value);
  return Number.isNaN(time.getTime()) ? value : shortTime.format(time);
}
