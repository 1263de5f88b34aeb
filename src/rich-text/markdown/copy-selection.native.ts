/** A phone copies what it shows. */
export function installMarkdownCopy(): () => void {
  return () => {};
}
