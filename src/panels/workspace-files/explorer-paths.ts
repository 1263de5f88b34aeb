import { isAbsolutePath, isHomeRelativePath } from "@/base/absolute-path";

/** Where an entry of a workspace lies on its host. Hosts part the names of an entry's path by slashes alone. */
export function buildAbsoluteExplorerPath({
  workspaceRoot,
  entryPath,
}: {
  workspaceRoot: string;
  entryPath: string;
}): string {
  const root = workspaceRoot.replace(/(?<![/\\])[/\\]+$/, "");
  if (!root || isAbsolutePath(entryPath)) return entryPath;
  const names = entryPath === "." ? [] : entryPath.split("/").filter(Boolean);
  return [root, ...names].join(root.includes("\\") ? "\\" : "/");
}

/** As a tab names an entry. A script can leave a folder called "~", whose files are not those of the person's home. */
export function toFileTabPath(entryPath: string): string {
  return isHomeRelativePath(entryPath) ? `./${entryPath}` : entryPath;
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
