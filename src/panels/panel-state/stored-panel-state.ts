/*
 * Turns stored panel settings into state in today's terms. A strict schema accepts or rejects the
 * record as a whole, then the desktop flags are reduced to two, and last the fields whose meaning
 * is newer than the stored version are removed. The result is partial, since a field can be absent
 * or dropped.
 */
import { z } from "zod";
import { ExplorerTabSchema } from "./explorer-tab";
import { clampTreeRailWidth, type KeptPanelState } from "./panel-state";

export const PANEL_STATE_VERSION = 16;

const pathsByWorkspace = z.record(z.string(), z.array(z.string())).optional();
const flag = z.boolean().optional();
const width = z.number().optional();

/** Also what earlier versions kept. */
const PanelPersistedStateSchema = z.strictObject({
  desktop: z
    .strictObject({ agentListOpen: flag, focusModeEnabled: flag, zoomed: flag, focused: flag, fileExplorerOpen: flag })
    .optional(),
  explorerTab: ExplorerTabSchema.optional(),
  explorerTabByCheckout: z.record(z.string(), ExplorerTabSchema).optional(),
  expandedPathsByWorkspace: pathsByWorkspace,
  diffCollapsedFoldersByWorkspace: pathsByWorkspace,
  collapsedFilePathsByWorkspace: pathsByWorkspace,
  sidebarWidth: width,
  explorerSortOption: z.enum(["name", "modified", "size"]).optional(),
  explorerShowHiddenFiles: flag,
  treeRailWidth: width,
  fileTreeVisible: flag,
  // No longer used.
  mobileView: z.enum(["agent", "agent-list", "file-explorer"]).optional(),
  mobilePanel: z
    .strictObject({ target: z.enum(["agent", "agent-list", "file-explorer"]), revision: z.int().min(0) })
    .optional(),
  diffExpandedPathsByWorkspace: pathsByWorkspace,
  explorerWidth: width,
  explorerFilesSplitRatio: width,
});

/** Since which version these mean what they mean today. Older values are given up. */
const meaningSince = {
  explorerTabByCheckout: 4,
  sidebarWidth: 6,
  expandedPathsByWorkspace: 9,
  diffCollapsedFoldersByWorkspace: 12,
  treeRailWidth: 16,
} satisfies Partial<Record<keyof KeptPanelState, number>>;

/** A record that holds anything unknown is not one of ours, and gives nothing. What is missing keeps its default. */
export function migratePanelState(stored: unknown, version: number): Partial<KeptPanelState> {
  const { desktop, ...fields } = PanelPersistedStateSchema.safeParse(stored).data ?? {};
  const state: Partial<KeptPanelState> = fields;
  if (desktop) {
    // The defaults form a chain: zoomed falls back on focusModeEnabled, and focused on zoomed.
    // With only zoomed set to true, a version 7 record therefore ends with focus mode on, while
    // from version 8 on it ends with focus mode off, because only focusModeEnabled counts there.
    const { agentListOpen = false, focusModeEnabled = false, zoomed = focusModeEnabled, focused = zoomed } = desktop;
    state.desktop = { agentListOpen, focusModeEnabled: version < 8 ? focused : focusModeEnabled };
  }
  if (version === PANEL_STATE_VERSION) return state;
  // A version 8 record keeps explorerTabByCheckout (4) and sidebarWidth (6), and loses the three
  // fields that start at 9, 12 and 16.
  for (const field of Object.keys(meaningSince) as (keyof typeof meaningSince)[])
    if (version < meaningSince[field]) delete state[field];
  if (state.treeRailWidth !== undefined) state.treeRailWidth = clampTreeRailWidth(state.treeRailWidth);
  return state;
}
