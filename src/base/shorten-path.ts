/** With "~" for a person's home folder, wherever hosts have them. */
export function shortenPath(path: string | null | undefined): string {
  return (path ?? "").replace(/^\/(?:Users|home)\/[^/]+/, "~");
}
