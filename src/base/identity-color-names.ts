/** What hosts, labels, agent profiles and avatars are told apart by, in the order in which people choose. */
export const IDENTITY_COLOR_NAMES = [
  "violet",
  "sky",
  "emerald",
  "orange",
  "pink",
  "indigo",
  "teal",
  "red",
  "amber",
  "blue",
] as const;
export type IdentityColorName = (typeof IDENTITY_COLOR_NAMES)[number];
