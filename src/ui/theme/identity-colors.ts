/*
 * Gives each identity colour name its shades for text, fills and tints, and picks a name for a
 * key. A caller without a chosen colour derives the name first and then asks for the shades, so
 * that one key looks the same wherever it is shown.
 */
import { IDENTITY_COLOR_NAMES, type IdentityColorName } from "@/base/identity-color-names";
import { hexColorWithAlpha } from "./color-alpha";
import type { ColorScheme } from "./themes";

/** Text and dots in a light and in a dark theme, and the fill that white letters stand on. */
const identityColors: Record<IdentityColorName, Record<ColorScheme | "fill", string>> = {
  violet: { light: "#6d28d9", dark: "#a78bfa", fill: "#7c5cd6" },
  sky: { light: "#0369a1", dark: "#7dd3fc", fill: "#277aa6" },
  emerald: { light: "#047857", dark: "#6ee7b7", fill: "#22855f" },
  orange: { light: "#b8450f", dark: "#fdba74", fill: "#b85a1b" },
  pink: { light: "#be185d", dark: "#f9a8d4", fill: "#c24585" },
  indigo: { light: "#4338ca", dark: "#a5b4fc", fill: "#5b62cf" },
  teal: { light: "#0f766e", dark: "#5eead4", fill: "#1d7c77" },
  red: { light: "#b91c1c", dark: "#fca5a5", fill: "#c14943" },
  amber: { light: "#92600a", dark: "#fcd34d", fill: "#966f14" },
  blue: { light: "#1d4ed8", dark: "#93c5fd", fill: "#3f73d6" },
};

export function identityForeground(name: IdentityColorName, colorScheme: ColorScheme): string {
  return identityColors[name][colorScheme];
}

export function identityColor(name: IdentityColorName): string {
  return identityColors[name].fill;
}

export function identityTint(name: IdentityColorName): string {
  // Violet's fill "#7c5cd6" becomes "rgba(124, 92, 214, 0.16)".
  return hexColorWithAlpha(identityColors[name].fill, 0.16);
}

/** Always the same name for the same key. */
export function deriveIdentityColorName(key: string): IdentityColorName {
  let hash = 0;
  // The shift by zero keeps the hash an unsigned 32-bit number, so the remainder below is never
  // negative. "ab" gives 97, then 97 * 31 + 98 = 3105.
  for (const character of key) hash = (Math.imul(hash, 31) + character.codePointAt(0)!) >>> 0;
  // An empty key gets the first name. Adding or reordering names gives existing keys other
  // colours.
  return IDENTITY_COLOR_NAMES[hash % IDENTITY_COLOR_NAMES.length]!;
}
