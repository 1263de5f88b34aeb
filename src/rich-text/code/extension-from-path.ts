/** The lower-case extension of a path's last part; null for a dot file, and where there is none. */
export function extensionFromPath(path: string | null | undefined): string | null {
  return /[^/\\]\.([^./\\]+)$/.exec(path ?? "")?.[1]?.toLowerCase() ?? null;
}
