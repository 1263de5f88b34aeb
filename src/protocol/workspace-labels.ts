/** The colours a workspace label can have; a new label starts with the first. */
export const WORKSPACE_LABEL_COLORS = [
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
export type WorkspaceLabelColor = (typeof WORKSPACE_LABEL_COLORS)[number];
