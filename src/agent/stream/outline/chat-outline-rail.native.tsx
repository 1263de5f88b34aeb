/** The outline is for wide pages only. */
export function ChatOutlineRail(_outline: {
  prompts: readonly object[];
  reading: object;
  onJumpToPrompt: (seq: number) => void;
}): null {
  return null;
}
