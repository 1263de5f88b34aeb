/**
 * Whether a key belongs to an input method that composes a word, as for Japanese or Chinese: Enter then picks the word,
 * and Escape drops it. Code that handles keys by itself has to ask. (229: Safari's way to say so.)
 */
export function isImeComposingKeyboardEvent(event: { isComposing: boolean; keyCode: number }): boolean {
  return event.isComposing || event.keyCode === 229;
}
