import { IDENTITY_COLOR_NAMES } from "../base/identity-color-names.ts";

/** The colours a workspace label can have; a new label starts with the first. */
export const WORKSPACE_LABEL_COLORS = IDENTITY_COLOR_NAMES;
export type WorkspaceLabelColor = (typeof WORKSPACE_LABEL_COLORS)[number];

/** A label's name as it is kept, from what was typed; empty when nothing is left. */
export function normalizeWorkspaceLabelName(text: string): string {
  return text.trim().replace(/\s+/g, " ");
}

/** Two names with the same key are the same label. */
export function workspaceLabelKey(name: string): string {
  return normalizeWorkspaceLabelName(name).toLowerCase();
}
