/*
 * Rebuilds a layout from stored data of unknown shape, working down from the root through groups
 * and panes to tabs. The readers of nodes and tabs return a list of at most one entry, so
 * `flatMap` drops what is unreadable and keeps its neighbours. The results pass through the same
 * builders as edits do, which removes duplicate tabs, normalizes shares and drops links to tabs
 * that are not open.
 */
import { isRecord } from "../../base/is-record.ts";
import { buildDeterministicWorkspaceTabId } from "../workspace-tabs/workspace-tab-ids.ts";
import { normalizeWorkspaceTabTarget } from "../workspace-tabs/workspace-tab-target.ts";
import type { WorkspaceTab } from "../workspace-tabs/workspace-tab.ts";
import { createDefaultLayout } from "./default-layouts.ts";
import { createGroupNode, createLayout, createPaneNode } from "./layout-tree.ts";
import {
  DEFAULT_PANE_ID,
  collectAllPanes,
  findPaneById,
  type WorkspaceLayout,
  type WorkspaceLayoutNode,
} from "./layout.ts";

/**
 * Gives the trimmed text, and null for blank text as well as for other types.
 */
const readText = (value: unknown) => (typeof value === "string" && value.trim()) || null;
const readList = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

function readTab(stored: unknown): WorkspaceTab[] {
  if (!isRecord(stored)) return [];
  const target = normalizeWorkspaceTabTarget(stored.target);
  if (!target) return [];
  // A missing id can be derived from the target, except for a new tab, which is then dropped.
  const tabId = readText(stored.tabId) ?? (target.kind === "new_tab" ? null : buildDeterministicWorkspaceTabId(target));
  if (!tabId) return [];
  const createdAt = typeof stored.createdAt === "number" ? stored.createdAt : Date.now();
  return [{ tabId, target, createdAt, ...(stored.state !== undefined && { state: stored.state }) }];
}

/** Early layouts held nothing but the ids of their tabs, which were drafts. */
function readDraftTab(stored: unknown): WorkspaceTab[] {
  const draftId = readText(stored);
  return draftId ? [{ tabId: draftId, target: { kind: "draft", draftId }, createdAt: Date.now() }] : [];
}

function readNode(stored: unknown): WorkspaceLayoutNode[] {
  if (!isRecord(stored)) return [];
  const node = stored.kind === "pane" ? stored.pane : stored.kind === "group" && stored.group;
  const id = isRecord(node) && readText(node.id);
  if (!isRecord(node) || !id) return [];
  if (stored.kind === "pane") {
    // The ids in `tabIds` are read as drafts only if `tabs` yields nothing.
    const tabs = readList(node.tabs).flatMap(readTab);
    return [
      createPaneNode({
        id,
        tabs: tabs.length > 0 ? tabs : readList(node.tabIds).flatMap(readDraftTab),
        focusedTabId: readText(node.focusedTabId),
        hidden: node.hidden === true,
      }),
    ];
  }
  const { direction } = node;
  // A group without a usable direction goes together with everything below it.
  if (direction !== "horizontal" && direction !== "vertical") return [];
  const children = readList(node.children).flatMap(readNode);
  // A single remaining child takes the place of its group, and a group with none disappears.
  return children.length > 1 ? [createGroupNode({ id, direction, children, sizes: readList(node.sizes) })] : children;
}

/** Makes a layout of whatever was stored. What cannot be read is left out. */
export function normalizeLayout(stored: unknown): WorkspaceLayout {
  if (!isRecord(stored)) return createDefaultLayout();
  const root = readNode(stored.root)[0] ?? createDefaultLayout().root;
  const links = isRecord(stored.parentTabIdByTabId) ? Object.entries(stored.parentTabIdByTabId) : [];
  // Trimmed like the tab ids, so that both still match.
  const parentTabIdByTabId = Object.fromEntries(
    links.flatMap(([child, parent]) => (typeof parent === "string" ? [[child.trim(), parent.trim()]] : [])),
  );
  return createLayout({ root, focusedPaneId: readFocusedPane(stored.focusedPaneId, root), parentTabIdByTabId });
}

function readFocusedPane(stored: unknown, root: WorkspaceLayoutNode): string | null {
  const paneId = readText(stored);
  // No stored focus stays null, and a known pane keeps it even when hidden. Only an id that is not
  // in the tree is replaced, by the first pane in sight.
  if (!paneId || findPaneById(root, paneId)) return paneId;
  return collectAllPanes(root)[0]?.id ?? DEFAULT_PANE_ID;
}
