/**
 * Tells of each link that reaches the running page: one that differs from its address only after the "#" loads nothing.
 * Expo's own listener would tell of the address again at every message from a frame.
 */
export function followLinks(onLink: (url: string) => void): () => void {
  const onHashChange = ({ newURL }: HashChangeEvent) => onLink(newURL);
  window.addEventListener("hashchange", onHashChange);
  return () => window.removeEventListener("hashchange", onHashChange);
}
