import type { TFunction } from "i18next";
import type { AggregatedAgent } from "@/host-runtime/across-hosts/aggregated-agents";
import type { ProjectSummary } from "@/host-runtime/across-hosts/project-summaries";
import { buildProjectNameByCwd, buildScheduleProjectTargets } from "../project-targets";
import type { AggregatedSchedule } from "./fetch-schedules";
import { agentKey, resolveSchedule, type ScheduleBucket, type ScheduleDisplayState } from "./resolve-schedule";

export interface ScheduleListRow {
  schedule: AggregatedSchedule;
  targetLabel: string;
  provider: string | null;
  state: ScheduleDisplayState;
  serverName: string;
  /** There is no other host whose schedules could be meant. */
  singleHost: boolean;
}

interface Sources {
  schedules: readonly AggregatedSchedule[];
  bucket: ScheduleBucket;
  /** Null: of all hosts. */
  hostId: string | null;
  agents: readonly AggregatedAgent[];
  projects: readonly ProjectSummary[];
  singleHost: boolean;
  /** The hosts that have told of their agents. */
  hostsWithAgents: ReadonlySet<string>;
  t: TFunction;
}

/** What the table shows: the schedules of one bucket, and of one host or all, the newest first. */
export function buildScheduleRows(
  { schedules, bucket, hostId, agents, projects, singleHost, hostsWithAgents, t }: Sources,
  now = Date.now(),
): ScheduleListRow[] {
  const agentsByKey = new Map(agents.map((agent) => [agentKey(agent.serverId, agent.id), agent]));
  const projectNameByCwd = buildProjectNameByCwd(buildScheduleProjectTargets(projects));
  const shown = schedules.filter(({ serverId }) => hostId === null || serverId === hostId);
  return shown
    .toSorted((one, other) => Date.parse(other.createdAt) - Date.parse(one.createdAt) || 0)
    .flatMap((schedule) => {
      const { serverId, serverName } = schedule;
      const agentDataLoaded = hostsWithAgents.has(serverId);
      const resolved = resolveSchedule(schedule, { now, agentsByKey, projectNameByCwd, agentDataLoaded, t });
      if (resolved.bucket !== bucket) return [];
      const { state, target } = resolved;
      return { schedule, targetLabel: target.label, provider: target.provider, state, serverName, singleHost };
    });
}
