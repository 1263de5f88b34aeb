/** Only pages have room for it. */
export function ChatOutlineRail(_outline: {
  prompts: readonly object[];
  reading: object;
  onJumpToPrompt: (seq: number) => void;
}): null {
  return null;
}
