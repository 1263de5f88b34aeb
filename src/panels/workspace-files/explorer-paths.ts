import { isAbsolutePath } from "@/base/absolute-path";

/** Where an entry of a workspace lies on its host. */
export function buildAbsoluteExplorerPath({
  workspaceRoot,
  entryPath,
}: {
  workspaceRoot: string;
  entryPath: string;
}): string {
  const root = workspaceRoot.trim().replace(/(?<![/\\])[/\\]+$/, "");
  const entry = entryPath.trim();
  if (!root || isAbsolutePath(entry)) return entry;
  const names = entry === "." ? [] : entry.split(/[/\\]+/).filter(Boolean);
  return [root, ...names].join(root.includes("\\") ? "\\" : "/");
}

/** The directory that holds an entry; "." for those of the root. */
export function parentExplorerPath(path: string): string {
  const end = path.lastIndexOf("/");
  return end > 0 ? path.slice(0, end) : ".";
}

/** Whether a path is that of the other one, or lies below it. */
export function isExplorerPathWithin(path: string, ancestorPath: string): boolean {
  return path === ancestorPath || path.startsWith(`${ancestorPath}/`);
}
