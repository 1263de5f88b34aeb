/** Without the difference that Windows does not make. */
function normalize(path: string): string {
  return path.trim().replaceAll("\\", "/").replace(/\/+$/, "");
}

/** The folder of an agent that goes on in a new workspace: the same place in it, or its root when there is none. */
export function remapDraftCwdToWorkspace({
  cwd,
  sourceDirectory,
  workspaceDirectory,
}: {
  cwd: string;
  sourceDirectory: string;
  workspaceDirectory: string;
}): string {
  const target = workspaceDirectory.trim();
  if (!cwd.trim() || !sourceDirectory.trim()) return target;
  // The root of a disk is empty from here on, and all else lies below it.
  const [from, source] = [normalize(cwd), normalize(sourceDirectory)];
  const isWindows = [from, source].some((path) => /^[a-z]:\//i.test(path));
  const fold = (path: string) => (isWindows ? path.toLowerCase() : path);
  if (!fold(from).startsWith(`${fold(source)}/`)) return target;
  const separator = target.includes("\\") && !target.includes("/") ? "\\" : "/";
  const parts = from.slice(source.length).split("/").filter(Boolean);
  return [target.replace(/[\\/]+$/, ""), ...parts].join(separator);
}
