/** What stands in a phone's field between two keys: something has to be there for the keyboard to take away. */
export const FIELD_AT_REST = " ";

/**
 * What the keyboard has done, by the field's new text. The field goes back to rest after each key, but one that is typed
 * before that has happened comes with the text `before` it, which is taken already.
 */
export function readKeyboardField(next: string, before: string): { text: string; deleted: number } {
  if (next === "") return { text: "", deleted: 1 };
  if (before !== "" && before !== next) {
    if (next.startsWith(before)) return { text: next.slice(before.length), deleted: 0 };
    if (before.startsWith(next)) return { text: "", deleted: before.length - next.length };
  }
  const isTyped = before === "" && next === FIELD_AT_REST;
  const isHeld = next.startsWith(FIELD_AT_REST) && !isTyped;
  return { text: isHeld ? next.slice(FIELD_AT_REST.length) : next, deleted: 0 };
}
