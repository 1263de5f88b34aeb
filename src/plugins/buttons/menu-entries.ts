import type { PluginButtonMenuEntry, PluginButtonMenuItem } from "../records/buttons";

// Plugins are plain JavaScript: only exactly `true` and `false` count, and what is neither kind is taken for an item.

/** What of a menu is to be seen, without lines that separate nothing. */
export function visibleMenuItems(entries: readonly PluginButtonMenuEntry[]): PluginButtonMenuEntry[] {
  const kept: PluginButtonMenuEntry[] = [];
  for (const entry of entries) {
    const isSeparator = entry.kind === "separator";
    if (!isSeparator && entry.visible === false) continue;
    if (isSeparator && (kept.length === 0 || kept.at(-1)?.kind === "separator")) continue;
    kept.push(entry);
  }
  if (kept.at(-1)?.kind === "separator") kept.pop();
  return kept;
}

/** The items that have a page of their own. */
export function listPagedItems(entries: readonly PluginButtonMenuEntry[]): PluginButtonMenuItem[] {
  return entries.flatMap((entry) =>
    entry.kind === "separator" || entry.visible === false || entry.behavior.kind === "action" ? [] : [entry],
  );
}
