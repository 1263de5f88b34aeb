/** Has everything come that panels show besides conversations, which come first. */
export async function fetchOtherPanels(): Promise<void> {
  await Promise.allSettled([
    import("@/diff/changes/changes-surface"),
    import("@/diff/surface/diff-document"),
    import("@/explorer/tree/files-panel"),
    import("@/git/pull-request/pull-request-content"),
    import("@/terminal/pane/terminal-pane"),
  ]);
}
