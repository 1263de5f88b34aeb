/*
 * Reads the kept layouts from the device's record and turns them back into that record. On
 * reading, a schema sorts out the fields, then each layout is normalized, stripped, migrated if it
 * is of version 1, restored and given an explorer pane; the pane ids found on the way are
 * collected beside it. On writing, temporary tabs and tab states that cannot be serialized are
 * left out, and the result is remembered for each layout object.
 */
import { z } from "zod";
import { isRecord } from "../../base/is-record.ts";
import { readableEntries } from "../readable-list.ts";
import type { WorkspaceTab } from "../workspace-tabs/workspace-tab.ts";
import { createExplorerSidebarNode } from "./default-layouts.ts";
import {
  getFocusedPaneIdAfterTabClose,
  createLayout,
  createPane,
  createPaneNode,
  mapPanes,
  removePaneFromTree,
  type CreateNodeId,
} from "./layout-tree.ts";
import { findPaneById, type WorkspaceLayout, type WorkspaceLayoutNode } from "./layout.ts";
import { normalizeLayout } from "./read-layout.ts";
import {
  besideExplorer,
  ensurePersistedExplorerSidebarPane,
  resolveExplorerSidebarPaneId,
  restoreWorkspaceLayout,
  stripEphemeralTabsFromLayout,
} from "./restore-layout.ts";

type ByWorkspace<Value> = Readonly<Record<string, Value>>;

/** What outlives a restart, by workspace key. */
export interface KeptLayouts {
  layoutByWorkspace: ByWorkspace<WorkspaceLayout>;
  /** As a person has dragged them, by the split's group. They go before the shares in the layout. */
  splitSizesByWorkspace: ByWorkspace<ByWorkspace<readonly number[]>>;
  /** In px. */
  explorerSidebarWidthByWorkspace: ByWorkspace<number>;
  /**
   * Agents whose tabs stay open although the host does not list them as active.
   */
  pinnedAgentIdsByWorkspace: ByWorkspace<readonly string[]>;
  explorerSidebarPaneIdByWorkspace: ByWorkspace<string>;
  /** Null for one that was closed. */
  sidePaneIdByWorkspace: ByWorkspace<string | null>;
  pullRequestTabAutoOpenedByWorkspace: ByWorkspace<boolean>;
}

/**
 * A field that cannot be read counts as absent, so one bad field does not cost the rest of the
 * record.
 */
const byWorkspace = <Schema extends z.ZodType>(value: Schema) => readableEntries(value).optional().catch(undefined);

/**
 * Layouts pass as unknown here because normalizeLayout reads them later. The explorer's pane id is
 * accepted under two names.
 */
const WorkspaceLayoutPersistedStateSchema = z.object({
  layoutByWorkspace: byWorkspace(z.unknown()),
  pinnedAgentIdsByWorkspace: byWorkspace(z.array(z.string())),
  splitSizesByWorkspace: byWorkspace(z.record(z.string(), z.array(z.number()))),
  explorerSidebarWidthByWorkspace: byWorkspace(z.number().positive()),
  explorerPaneIdByWorkspace: byWorkspace(z.string()),
  explorerSidebarPaneIdByWorkspace: byWorkspace(z.string()),
  sidePaneIdByWorkspace: byWorkspace(z.string().nullable()),
  pullRequestTabAutoOpenedByWorkspace: byWorkspace(z.boolean()),
  // Earlier versions kept the explorer's share of a window.
  explorerSidebarRatioByWorkspace: byWorkspace(z.number().positive()),
  sidePanelRatioByWorkspace: byWorkspace(z.number().positive()),
});

const FORMER_WINDOW_WIDTH = 1440;

/**
 * Gives an empty object when the record as a whole cannot be read. Otherwise every field is
 * present, empty where nothing was stored.
 */
export function readStoredLayouts(stored: unknown, version: number, createNodeId: CreateNodeId): Partial<KeptLayouts> {
  const record = WorkspaceLayoutPersistedStateSchema.safeParse(stored).data;
  if (!record) return {};
  const layoutByWorkspace: Record<string, WorkspaceLayout> = {};
  // Copies, since the loop below writes to them. The choice between the two names is made for the
  // whole map, not for each workspace.
  const explorerPaneIds = { ...(record.explorerSidebarPaneIdByWorkspace ?? record.explorerPaneIdByWorkspace) };
  const sidePaneIds = { ...record.sidePaneIdByWorkspace };
  for (const [key, storedLayout] of Object.entries(record.layoutByWorkspace ?? {})) {
    let layout = stripEphemeralTabsFromLayout(normalizeLayout(storedLayout));
    if (version === 1) {
      const moved = migrateVersionOneWorkspaceLayout(
        layout,
        explorerPaneIds[key],
        sidePaneIds[key] ?? null,
        createNodeId,
      );
      layout = moved.layout;
      sidePaneIds[key] = moved.sidePaneId;
      // Without a former explorer the remembered id is left alone, and the steps below deal with
      // it.
      if (moved.explorerPaneId) explorerPaneIds[key] = moved.explorerPaneId;
    }
    // The explorer has to be known before restoring, or its empty pane would get a new tab like an
    // ordinary one.
    const explorerPaneId = resolveExplorerSidebarPaneId(layout, explorerPaneIds[key]);
    const restored = restoreWorkspaceLayout(layout, explorerPaneId, createNodeId);
    const ensured = ensurePersistedExplorerSidebarPane(restored, explorerPaneIds[key], createNodeId);
    // Where there is no room for an explorer, the restored layout is kept without one.
    layoutByWorkspace[key] = ensured?.layout ?? restored;
    if (ensured) explorerPaneIds[key] = ensured.paneId;
  }
  const shares = record.explorerSidebarRatioByWorkspace ?? record.sidePanelRatioByWorkspace ?? {};
  // A share becomes px against the assumed width: 0.25 gives 360. These widths count only if the
  // record has no px widths at all.
  const widths = Object.entries(shares).map(([key, share]) => [key, share * FORMER_WINDOW_WIDTH]);
  return {
    layoutByWorkspace,
    explorerSidebarPaneIdByWorkspace: explorerPaneIds,
    sidePaneIdByWorkspace: sidePaneIds,
    explorerSidebarWidthByWorkspace: record.explorerSidebarWidthByWorkspace ?? Object.fromEntries(widths),
    pinnedAgentIdsByWorkspace: record.pinnedAgentIdsByWorkspace ?? {},
    splitSizesByWorkspace: record.splitSizesByWorkspace ?? {},
    pullRequestTabAutoOpenedByWorkspace: record.pullRequestTabAutoOpenedByWorkspace ?? {},
  };
}

interface MigratedLayout {
  layout: WorkspaceLayout;
  /**
   * Null when the layout had no explorer, in which case it comes back unchanged.
   */
  explorerPaneId: string | null;
  sidePaneId: string | null;
}

/** The explorer was an ordinary pane once, with other tabs in it: these get a pane beside the others. */
function migrateVersionOneWorkspaceLayout(
  layout: WorkspaceLayout,
  formerExplorerPaneId: string | undefined,
  sidePaneId: string | null,
  createNodeId: CreateNodeId,
): MigratedLayout {
  const explorer = findPaneById(layout.root, resolveExplorerSidebarPaneId(layout, formerExplorerPaneId));
  if (!explorer) return { layout, explorerPaneId: null, sidePaneId };
  // The file and change trees are not carried over, because a new explorer node is made at the
  // end. Only the other tabs need a home.
  const tabs = explorer.tabs.filter(({ target }) => target.kind !== "files" && target.kind !== "changes_tree");
  // A side pane that was the explorer itself counts as none, since that pane is about to go.
  const side = sidePaneId === explorer.id ? null : findPaneById(layout.root, sidePaneId);
  let { root } = layout;
  let nextSidePaneId = side?.id ?? null;
  // The old pane is removed if nothing in it needs keeping or a side pane can take its tabs.
  // Otherwise a new side pane takes its exact place in the tree.
  if (tabs.length === 0 || side) {
    // A tree of a single pane cannot lose it, so an empty one stands in, which restoring fills
    // later.
    root = root.kind === "pane" ? createPaneNode({ id: "main", tabs: [] }) : removePaneFromTree(root, explorer.id);
    if (side && tabs.length > 0) root = addTabs(root, side.id, tabs);
  } else {
    nextSidePaneId = createNodeId("pane");
    // The tab that was shown stays shown if it is among those kept. The first one is there to fall
    // back on, as this branch has at least one tab.
    const focusedTabId = tabs.find(({ tabId }) => tabId === explorer.focusedTabId)?.tabId ?? tabs[0]!.tabId;
    const pane = createPane({ id: nextSidePaneId, tabs, focusedTabId });
    // Compares by identity, which works because the tree has not been rebuilt since the explorer
    // was looked up in it.
    root = mapPanes(root, (own) => (own === explorer ? pane : own));
  }
  // The old explorer pane is no longer in the tree, so a focus on it must move, by preference to
  // the pane that holds its tabs.
  const isFocusGone = layout.focusedPaneId === explorer.id;
  const focusedPaneId = isFocusGone
    ? getFocusedPaneIdAfterTabClose(root, { previous: nextSidePaneId ?? "", fallback: null })
    : layout.focusedPaneId;
  const withExplorer = besideExplorer([root, createExplorerSidebarNode(root)], createNodeId);
  return {
    layout: createLayout({ ...layout, root: withExplorer, focusedPaneId }),
    explorerPaneId: "explorer",
    sidePaneId: nextSidePaneId,
  };
}

/**
 * The pane goes on showing its own tab, and shows the first added one only if it had none. The
 * list must therefore not be empty, which the caller checks.
 */
function addTabs(root: WorkspaceLayoutNode, paneId: string, added: readonly WorkspaceTab[]): WorkspaceLayoutNode {
  return mapPanes(root, (pane) => {
    if (pane.id !== paneId) return pane;
    const focusedTabId = pane.focusedTabId ?? added[0]!.tabId;
    return createPane({ id: paneId, tabs: [...pane.tabs, ...added], focusedTabId });
  });
}

/**
 * Keyed by the layout object, so a layout must be replaced and not changed in place, or its old
 * form would be written again. Entries do not keep their layouts alive.
 */
const storedForms = new WeakMap<WorkspaceLayout, WorkspaceLayout>();

/** Of 400 workspaces one changes: the others keep the form that they were written in. */
function toStoredLayout(layout: WorkspaceLayout): WorkspaceLayout {
  const known = storedForms.get(layout);
  if (known) return known;
  // Panes emptied here are written empty and get their tabs again when the record is read.
  const stripped = stripEphemeralTabsFromLayout(layout);
  // What a panel wants to remember must not cost the layout, if it cannot be written.
  const root = mapPanes(stripped.root, (pane) =>
    pane.tabs.every((tab) => isWritable(tab.state))
      ? pane
      : { ...pane, tabs: pane.tabs.map((tab) => (isWritable(tab.state) ? tab : { ...tab, state: undefined })) },
  );
  const stored = { ...stripped, root };
  storedForms.set(layout, stored);
  return stored;
}

function isWritable(state: unknown): boolean {
  // Of the plain values, a bigint is the one that JSON.stringify throws on.
  if (!isRecord(state) && !Array.isArray(state)) return typeof state !== "bigint";
  try {
    // Only whether it throws matters, as it does on a cycle or a bigint further down; the text is
    // thrown away.
    JSON.stringify(state);
    return true;
  } catch {
    return false;
  }
}

/** The record that lies on the device. */
export function toStoredLayouts({
  explorerSidebarPaneIdByWorkspace,
  layoutByWorkspace,
  ...others
}: KeptLayouts): object {
  const layouts = Object.entries(layoutByWorkspace).map(([key, layout]) => [key, toStoredLayout(layout)]);
  // The explorer ids are written under the shorter name, which readStoredLayouts takes when the
  // other one is absent.
  return {
    ...others,
    layoutByWorkspace: Object.fromEntries(layouts),
    explorerPaneIdByWorkspace: explorerSidebarPaneIdByWorkspace,
  };
}
