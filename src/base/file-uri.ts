/** The path that a file's address names, on any system. A path stays as it is. */
export function fileUriToPath(uri: string): string {
  if (!/^file:/i.test(uri)) return uri;
  const { host, pathname } = new URL(uri);
  const path = decodeURIComponent(pathname);
  if (host) return `//${host}${path}`;
  return path.replace(/^\/(?=[a-z]:)/i, "");
}
