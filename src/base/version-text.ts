/** Without the "v" that many write before it; null when there is no version. */
export function normalizeVersionForComparison(version: string | null | undefined): string | null {
  const text = version?.trim();
  return text ? text.replace(/^v/i, "") : null;
}

/** False unless both are known. */
export function isVersionMismatch(one: string | null | undefined, other: string | null | undefined): boolean {
  const left = normalizeVersionForComparison(one);
  const right = normalizeVersionForComparison(other);
  return Boolean(left && right) && left !== right;
}

export function formatVersionWithPrefix(version: string | null | undefined): string {
  const text = version?.trim();
  if (!text) return "—";
  return text.startsWith("v") ? text : `v${text}`;
}
