/*
 * Turns a schedule into what the list shows of it: a display state, the bucket that follows from
 * that state, and a label and provider for its target. State and target are worked out apart, but
 * both look up agents in a map that has to be filled under agentKey, or every agent seems to be
 * gone. Time, agents and project names are all handed in, so nothing here fetches or reads the
 * clock. A last function chooses what the body of the screen shows while lists load, fail or turn
 * out empty.
 */
import type { TFunction } from "i18next";
import type { AggregatedAgent } from "@/host-runtime/across-hosts/aggregated-agents";
import { isNewAgentSchedule } from "@/protocol/schedule-words";
import { describeScheduleCwd, type ProjectNameByCwd } from "../project-targets";
import type { AggregatedSchedule } from "./fetch-schedules";
import type { SchedulesLoadState } from "./use-schedules";

export type ScheduleDisplayState = "active" | "paused" | "finished" | "expired" | "targetGone";
export type ScheduleBucket = "runnable" | "ended";

type TargetAgent = Pick<AggregatedAgent, "title" | "provider">;

interface Surroundings {
  /** In milliseconds. */
  now: number;
  agentsByKey: ReadonlyMap<string, TargetAgent>;
  projectNameByCwd: ProjectNameByCwd;
  /** Whether the schedule's host has told of its agents. */
  agentDataLoaded: boolean;
  t: TFunction;
}

export interface ResolvedSchedule {
  state: ScheduleDisplayState;
  bucket: ScheduleBucket;
  target: { label: string; provider: string | null };
}

export const agentKey = (serverId: string, agentId: string) => `${serverId}:${agentId}`;

export function describeTargetAgent(agent: Pick<TargetAgent, "title"> | undefined, t: TFunction): string {
  // With || instead of ??, a title of nothing but blanks counts as untitled too.
  return agent ? agent.title?.trim() || t("schedules.agent.untitled") : t("schedules.agent.unavailable");
}

export function scheduleBucket(state: ScheduleDisplayState): ScheduleBucket {
  return state === "active" || state === "paused" ? "runnable" : "ended";
}

export function resolveSchedule(schedule: AggregatedSchedule, surroundings: Surroundings): ResolvedSchedule {
  const state = resolveState(schedule, surroundings);
  return { state, bucket: scheduleBucket(state), target: resolveTarget(schedule, surroundings) };
}

function resolveState(
  { serverId, target, status, expiresAt }: AggregatedSchedule,
  { now, agentsByKey, agentDataLoaded }: Surroundings,
): ScheduleDisplayState {
  // Comes first, so a paused or completed schedule past its end reads as expired as well. The end
  // itself counts: when expiresAt equals now, it is over. A date that can't be parsed gives NaN,
  // which compares as false, so the schedule goes on to the checks below.
  if (expiresAt && Date.parse(expiresAt) <= now) return "expired";
  const isAgentGone = target.type === "agent" && !agentsByKey.has(agentKey(serverId, target.agentId));
  // Until the host has told of its agents, one that is missing proves nothing, so the schedule
  // keeps its own status.
  if (isAgentGone && agentDataLoaded) return "targetGone";
  return status === "completed" ? "finished" : status;
}

function resolveTarget(
  schedule: AggregatedSchedule,
  { agentsByKey, projectNameByCwd, t }: Surroundings,
): ResolvedSchedule["target"] {
  const { serverId, target } = schedule;
  if (isNewAgentSchedule(schedule)) {
    const { cwd, provider } = schedule.target.config;
    return { label: describeScheduleCwd({ serverId, cwd, projectNameByCwd }), provider };
  }
  const agent = target.type === "agent" ? agentsByKey.get(agentKey(serverId, target.agentId)) : undefined;
  // Without an agent the label says that it is unavailable, even while agents are still loading
  // and the state does not yet say so.
  return { label: describeTargetAgent(agent, t), provider: agent?.provider ?? null };
}

export type SchedulesScreenBodyState = "load-error" | "loading" | "empty" | "content";

export function resolveSchedulesScreenBodyState(
  loadState: SchedulesLoadState,
  showLoadError: boolean,
): SchedulesScreenBodyState {
  // Wins over a list that is already loaded.
  if (showLoadError) return "load-error";
  if (loadState.status !== "loaded") return "loading";
  return loadState.data.length === 0 ? "empty" : "content";
}
