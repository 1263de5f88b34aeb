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
  return steps.join("/");
}

/** Where a file of a workspace lies on its host. Null for a path that only the host could resolve, or that no one can. */
export function resolveWorkspaceFilePaths({
  path,
  workspaceRoot,
}: {
  path: string;
  workspaceRoot: string;
}): WorkspaceFilePaths | null {
  if (!path.trim() || /\p{Cc}/u.test(path) || isHomeRelativePath(path)) return null;
  // Elsewhere a backslash is part of a name.
  const isWindows = isAbsolutePath(workspaceRoot) && !workspaceRoot.startsWith("/");
  const slashed = (text: string) => (isWindows ? text.replaceAll("\\", "/") : text);
  const root = withoutDetours(slashed(workspaceRoot));
  const given = isAbsolutePath(path) ? slashed(path) : `${slashed(workspaceRoot)}/${slashed(path)}`;
  const steps = withoutDetours(given);
  // Two slashes lead to a network share.
  const [start] = (isWindows ? /^\/{0,2}/ : /^\/?/).exec(given)!;

  const inOneCase = (text: string) => (isWindows ? text.toLowerCase() : text);
  const above = root && `${root}/`;
  const isBelow = inOneCase(steps).startsWith(inOneCase(above));
  return { absolutePath: start + steps, relativePath: isBelow ? steps.slice(above.length) : "" };
}
