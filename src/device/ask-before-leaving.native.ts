/** Nobody is asked before a phone ends an app. */
export function askBeforeLeaving(_wouldLose: () => boolean): () => void {
  return () => {};
}
