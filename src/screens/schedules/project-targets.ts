import { shortenPath } from "@/base/shorten-path";
import type { ProjectSummary } from "@/host-runtime/across-hosts/project-summaries";

const PROJECT_OPTION_PREFIX = "project:";

/** A project on a host that runs schedules in it. */
export interface ScheduleProjectTarget {
  optionId: string;
  serverId: string;
  serverName: string;
  projectViewKey: string;
  projectName: string;
  cwd: string;
  isGit: boolean;
}

export function buildProjectOptionId(serverId: string, viewKey: string): string {
  return `${PROJECT_OPTION_PREFIX}${serverId}:${viewKey}`;
}

/** Without those whose host is away, unless they are wanted, too: a form must not forget what was chosen there. */
export function buildScheduleProjectTargets(
  projects: readonly ProjectSummary[],
  { includesAway = false } = {},
): ScheduleProjectTarget[] {
  return projects.flatMap(({ viewKey, hosts }) =>
    hosts.flatMap(({ serverId, serverName, projectName, isOnline, repoRoot, isGit }) => {
      const cwd = repoRoot.trim();
      if (!(isOnline || includesAway) || !cwd) return [];
      const optionId = buildProjectOptionId(serverId, viewKey);
      return { optionId, serverId, serverName, projectViewKey: viewKey, projectName, cwd, isGit };
    }),
  );
}

/** By host and directory. */
export type ProjectNameByCwd = ReadonlyMap<string, string>;

const keyOf = (serverId: string, cwd: string) => `${serverId}:${cwd.trim()}`;

export function buildProjectNameByCwd(
  targets: readonly Pick<ScheduleProjectTarget, "serverId" | "cwd" | "projectName">[],
): ProjectNameByCwd {
  return new Map(targets.map(({ serverId, cwd, projectName }) => [keyOf(serverId, cwd), projectName]));
}

/** The project's name, or the directory where it is none. */
export function describeScheduleCwd({
  serverId,
  cwd,
  projectNameByCwd,
}: {
  serverId: string;
  cwd: string;
  projectNameByCwd: ProjectNameByCwd;
}): string {
  return projectNameByCwd.get(keyOf(serverId, cwd)) ?? shortenPath(cwd);
}
