/** Whether text is selected anywhere in the page: a press may then only have been the end of that. */
export function hasSelectedText(): boolean {
  const selection = window.getSelection();
  return selection !== null && !selection.isCollapsed && selection.toString() !== "";
}
