/** What the flow needs to know of a host. */
export interface AddProjectHost {
  serverId: string;
  label: string;
  /** All else depends on it. */
  canAddProject: boolean;
  /** Whether the host is this very machine, whose directories the desktop window can show. */
  canBrowse: boolean;
  canCloneGithubRepositories: boolean;
  canSearchGithubRepositories: boolean;
  canCreateDirectory: boolean;
}

/**
 * A row of the method page. A disabled one stays visible, and its description says why it can't be
 * used.
 */
export interface AddProjectMethod {
  id: "directory-search" | "browse" | "github" | "new-directory";
  label: string;
  description: string;
  disabled?: boolean;
}

/**
 * A blank query gives back the same array. Otherwise a part of the label or the id is enough, in
 * any case: " DES " finds "Desk".
 */
export function filterAddProjectHosts(hosts: readonly AddProjectHost[], query: string): readonly AddProjectHost[] {
  const wanted = query.trim().toLowerCase();
  if (!wanted) return hosts;
  return hosts.filter(({ label, serverId }) => [label, serverId].some((text) => text.toLowerCase().includes(wanted)));
}

/**
 * The order counts: a host that can't clone is told so even if it can search. The last text is for
 * one that clones but has no search, where the repository must be typed.
 */
function githubMethodDescription(host: AddProjectHost): string {
  if (!host.canCloneGithubRepositories) return "Update this host to clone GitHub repositories";
  if (host.canSearchGithubRepositories) return "Search projects available to your GitHub account";
  return "Enter a GitHub URL or owner/repo";
}

/**
 * Browse is left out where it can't work, while cloning and creating stay as disabled rows, so a
 * usable host has three or four rows.
 */
export function buildAddProjectMethods(host: AddProjectHost): AddProjectMethod[] {
  if (!host.canAddProject) return [];
  const { label, canBrowse, canCloneGithubRepositories, canCreateDirectory } = host;
  return [
    { id: "directory-search", label: "Search for directory", description: `Find a directory on ${label}` },
    ...(canBrowse
      ? [{ id: "browse", label: "Browse", description: "Choose or create a directory in Finder" } as const]
      : []),
    {
      id: "github",
      label: "Clone from GitHub",
      description: githubMethodDescription(host),
      disabled: !canCloneGithubRepositories,
    },
    {
      id: "new-directory",
      label: "New directory",
      description: canCreateDirectory
        ? `Create an empty directory on ${label}`
        : "Update this host to create directories",
      disabled: !canCreateDirectory,
    },
  ];
}

/**
 * A host that can't add projects gets no rows from buildAddProjectMethods, so the empty list needs
 * this reason.
 */
export function addProjectMethodEmptyText(host: AddProjectHost | null): string {
  return host && !host.canAddProject ? "Update the host to use Add Project." : "No matching options";
}
