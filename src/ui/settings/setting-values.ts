export const MAX_FONT_FAMILY_LENGTH = 200;

export interface Bounds {
  min: number;
  max: number;
}

/** A whole number within the bounds, out of a number or of what someone typed; null when it is neither. */
export function parseClampedFontSize(value: unknown, { min, max }: Bounds): number | null {
  const number = typeof value === "string" && value.trim() !== "" ? Number(value) : value;
  if (typeof number !== "number" || !Number.isFinite(number)) return null;
  return Math.min(max, Math.max(min, Math.floor(number)));
}

/** The family as it may be stored, empty for the system's own; null when it could be more than a name. */
export function sanitizeFontFamily(value: unknown): string | null {
  if (typeof value !== "string") return null;
  const family = value.trim();
  // oxlint-disable-next-line no-control-regex
  return family.length > MAX_FONT_FAMILY_LENGTH || /[;{}<>\u0000-\u001f]/.test(family) ? null : family;
}
