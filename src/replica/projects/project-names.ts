import { getFileNameFromPath } from "@/base/file-names";

/** How ids of repositories on that forge begin. */
const GITHUB_REMOTE_PREFIX = "remote:github.com/";

/** What to call a project of which only the id is known: its repository's path, or its directory's name. */
export function projectDisplayNameFromProjectId(projectId: string): string {
  if (projectId.startsWith(GITHUB_REMOTE_PREFIX)) return projectId.slice(GITHUB_REMOTE_PREFIX.length) || projectId;
  return getFileNameFromPath(projectId);
}

/** Its first letter stands in for an icon. */
export function projectIconPlaceholderLabelFromDisplayName(displayName: string): string {
  const name = displayName.trim();
  return name.split("/").findLast(Boolean) ?? name;
}
