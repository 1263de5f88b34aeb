import { isAbsolutePath, isHomeRelativePath } from "../base/absolute-path.ts";

export interface WorkspaceFilePaths {
  absolutePath: string;
  /** Empty when it does not lie below the workspace's directory. */
  relativePath: string;
}

/** Without empty and dotted steps; what leads above the root of the disk stays there. */
function withoutDetours(path: string): string {
  const steps: string[] = [];
  for (const step of path.split("/")) {
    if (step === "..") steps.pop();
    else if (step && step !== ".") steps.push(step);
  }
  return /^\/*/.exec(path)![0].slice(0, 2) + steps.join("/");
}

/** Where a file of a workspace lies on its host. Null for a path that only the host could resolve. */
export function resolveWorkspaceFilePaths({
  path,
  workspaceRoot,
}: {
  path: string;
  workspaceRoot: string;
}): WorkspaceFilePaths | null {
  if (!path.trim() || isHomeRelativePath(path)) return null;
  // Elsewhere a backslash is part of a name.
  const isWindows = isAbsolutePath(workspaceRoot) && !workspaceRoot.startsWith("/");
  const slashed = (text: string) => (isWindows ? text.replaceAll("\\", "/") : text);
  const root = withoutDetours(slashed(workspaceRoot));
  const absolutePath = withoutDetours(isAbsolutePath(path) ? slashed(path) : `${root}/${slashed(path)}`);
  const inOneCase = (text: string) => (isWindows ? text.toLowerCase() : text);
  const start = root.endsWith("/") ? root : `${root}/`;
  const isBelow = inOneCase(absolutePath).startsWith(inOneCase(start));
  return { absolutePath, relativePath: isBelow ? absolutePath.slice(start.length) : "" };
}
