/** Only pages have room for it. */
export function ChatOutlineRail(): null {
  return null;
}
