/** A phone ends an app without asking. */
export function askBeforeLeaving(_wouldLose: () => boolean): () => void {
  return () => {};
}
