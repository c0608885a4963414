/** A file's size, such as "412 KB", or "1.5 KB" with a decimal; "" when it isn't known. */
export function formatFileSize(value: unknown, decimals: 0 | 1 = 0): string {
  const bytes = typeof value === "number" && Number.isFinite(value) ? value : 0;
  if (bytes <= 0) return "";
  if (bytes >= 1024 ** 2) return `${(bytes / 1024 ** 2).toFixed(1)} MB`;
  if (bytes >= 1024) return `${(bytes / 1024).toFixed(decimals)} KB`;
  return `${bytes} B`;
}
