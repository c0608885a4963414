/** Two letters for somebody without a picture. */
export function participantInitials(name: string): string {
  const words = name
    .replace(/ \(you\)$/, "")
    .replace(/ — screen$/, "")
    .trim()
    .split(/\s+/)
    .filter(Boolean);
  const [first, ...others] = words;
  if (!first) return "ZQ";
  const last = others.at(-1);
  // Spreading goes by code point, so no surrogate pair is cut: "Ana Maria Ruiz" gives "AR", "Omar"
  // alone gives "OM".
  const letters = last ? [...first].slice(0, 1).concat([...last].slice(0, 1)) : [...first].slice(0, 2);
  return letters.join("").toUpperCase();
}
