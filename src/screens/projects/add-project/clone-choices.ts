import type { GithubRepositoryChoice } from "./add-project-flow-state";
import { joinDirectoryPath, parentDirectory, pathBaseName, pathIdentity } from "./directory-paths";

export interface CloneLocationOption {
  /** The parent directory. */
  path: string;
  /** Where the repository comes to lie. */
  displayPath: string;
  secondaryText: string;
  disabled: boolean;
}

const usualParents = ["~/dev", "~/Developer", "~/src", "~/projects", "~/workspace", "~"];

/** Beside the projects that there are, and where people have theirs. */
export function buildSuggestedParentDirectories(projectPaths: readonly string[]): string[] {
  return [...new Set([...projectPaths.flatMap((path) => parentDirectory(path) ?? []), ...usualParents])];
}

export function buildCloneLocationOptions({
  parents,
  repositoryName,
  existingPaths,
}: {
  parents: readonly string[];
  repositoryName: string;
  existingPaths: readonly string[];
}): CloneLocationOption[] {
  const existing = new Set(existingPaths.map(pathIdentity));
  const byIdentity = new Map<string, CloneLocationOption>();
  for (const path of parents) {
    const displayPath = joinDirectoryPath(path, repositoryName);
    const identity = pathIdentity(displayPath);
    const disabled = existing.has(identity);
    const secondaryText = disabled ? "Already exists" : `Parent directory: ${path}`;
    if (!byIdentity.has(identity)) byIdentity.set(identity, { path, displayPath, secondaryText, disabled });
  }
  return [...byIdentity.values()];
}

interface GitRemote {
  host: string;
  path: string;
}

/**
 * Understands "https://host/owner/repo.git", "ssh://…" and "git@host:owner/repo", where the path may also begin with
 * "/". Null where the host or the path is missing.
 */
export function parseGitRemoteLocation(text: string): GitRemote | null {
  const [, host, path] =
    /^(?:https?|ssh|git):\/\/(?:[^/\s@]*@)?([^/\s@]+)\/(\S+)$/i.exec(text) ??
    /^[^\s/:@]+@([^\s/:@]+):(\S*[^\s/])\/*$/.exec(text) ??
    [];
  if (!host || !path) return null;
  return { host: host.replace(/:\d+$/, "").toLowerCase(), path: path.replace(/\/+$/, "").replace(/\.git$/, "") };
}

function describeRemote({ host, path }: GitRemote): string {
  return host === "github.com" && /^[^/]+\/[^/]+$/.test(path) ? path : pathBaseName(path);
}

/** What a typed text can mean: one repository by its address, or one of the forge's by its name, over HTTPS or SSH. */
export function buildManualGithubRepositoryChoices(typed: string): GithubRepositoryChoice[] {
  const text = typed.trim();
  const remote = parseGitRemoteLocation(text);
  if (remote) {
    // Only its place is shown: an address may hold a password.
    const nameWithOwner = describeRemote(remote);
    return [{ id: `manual:${text}`, nameWithOwner, cloneUrl: text, description: "Clone this repository URL" }];
  }
  if (!/^[^\s/]+\/[^\s/]+$/.test(text)) return [];
  return (["https", "ssh"] as const).map((cloneProtocol) => ({
    id: `manual:${cloneProtocol}:${text}`,
    nameWithOwner: text,
    cloneUrl: text,
    cloneProtocol,
    description: `Clone owner/repo via ${cloneProtocol.toUpperCase()}`,
  }));
}
