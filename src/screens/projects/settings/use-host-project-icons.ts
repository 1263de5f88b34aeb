/*
 * Builds an icon target for each listed project that has a usable repository root on its host,
 * then lets the shared icon hook look those targets up and return the map.
 */
import type { ProjectHostEntry } from "@/host-runtime/across-hosts/project-summaries";
import { createProjectIconTarget } from "@/sidebar/model/project-places";
import { useProjectIcons } from "@/sidebar/project-icons/use-project-icons";
import { useStableValue } from "@/ui/use-stable-value";

export interface HostProject {
  viewKey: string;
  host: ProjectHostEntry;
}

/** The icons that one host has of its projects, by view key. */
export function useHostProjectIcons(projects: readonly HostProject[]): ReadonlyMap<string, string | null> {
  // The array is new on each render, so it passes through useStableValue before the icon hook
  // receives it.
  const targets = useStableValue(
    projects.flatMap(({ viewKey, host }) => {
      const { serverId, projectId, repoRoot, customIconRevision, iconRevision } = host;
      // flatMap drops an empty list, so a project whose root is blank, such as "  ", adds no
      // target.
      if (repoRoot.trim() === "") return [];
      const place = { serverId, projectId, iconWorkingDir: repoRoot, customIconRevision, iconRevision };
      return createProjectIconTarget(viewKey, { ...place, worktreeSupport: "unsupported" }) ?? [];
    }),
  );
  return useProjectIcons(targets);
}
