import { withoutTrailingSlashes } from "@/base/absolute-path";

/** The one spelling by which folders are compared. The root keeps its slash. */
export function withoutTrailingSlash(path: string): string {
  return path.length > 1 ? withoutTrailingSlashes(path) : path;
}

export interface DirectoryLabel {
  /** Of the project, or the whole path outside of all projects. */
  name: string;
  /** The way from the project's root. */
  detail?: string;
}

interface ProjectRoot {
  rootPath: string;
  name: string;
}

/** Says where a folder is by the innermost project that it lies in. */
export function resolveDirectoryLabel(path: string, projects: readonly ProjectRoot[]): DirectoryLabel {
  const folder = withoutTrailingSlash(path);
  let best: { root: string; name: string } | undefined;
  for (const { rootPath, name } of projects) {
    const root = withoutTrailingSlash(rootPath);
    const holdsFolder = root !== "" && (folder === root || folder.startsWith(`${root}/`));
    if (holdsFolder && root.length > (best?.root.length ?? 0)) best = { root, name };
  }
  if (!best) return { name: folder };
  const detail = folder.slice(best.root.length + 1);
  return { name: best.name, ...(detail && { detail }) };
}

export function formatDirectoryLabel({ name, detail }: DirectoryLabel): string {
  return detail ? `${name} · ${detail}` : name;
}

/** Which workspace a session goes into; "cross-workspace" when that is for the host to find. */
export function resolveImportTarget({
  entryCwd,
  workspaceCwd,
  workspaceId,
  isScopedListing,
}: {
  entryCwd: string;
  workspaceCwd: string | undefined;
  workspaceId: string | undefined;
  /** What a workspace lists as its own belongs there, whatever its folder. */
  isScopedListing: boolean;
}): { workspaceId?: string; crossWorkspace: boolean } {
  if (!workspaceId || !workspaceCwd) return { crossWorkspace: true };
  const isAtHome = isScopedListing || withoutTrailingSlash(entryCwd) === withoutTrailingSlash(workspaceCwd);
  return isAtHome ? { workspaceId, crossWorkspace: false } : { crossWorkspace: true };
}
