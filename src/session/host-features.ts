/*
 * Answers from the sessions' server info whether hosts support a feature. Two plain selectors do
 * the work: one gives a boolean, the other keeps a silent host apart as null. The hooks for one
 * host subscribe to a single answer, and those for several go through `useAnswers`, so that other
 * changes of a session cause no render.
 */
import { useMemo } from "react";
import { shallow } from "zustand/shallow";
import { hostSupportsFeature, type ServerFeature } from "@/protocol/server-info";
import type { SessionData } from "./session-access";
import { useSessionStore } from "./use-session-store";

type Sessions = Pick<SessionData, "sessions">;

export function selectHostFeature({ sessions }: Sessions, serverId: string, feature: ServerFeature): boolean {
  return hostSupportsFeature(sessions.get(serverId)?.serverInfo, feature);
}

/** Null while the host has not said what it can do. */
function selectAvailability({ sessions }: Sessions, serverId: string, feature: ServerFeature): boolean | null {
  const info = sessions.get(serverId)?.serverInfo;
  return info ? hostSupportsFeature(info, feature) : null;
}

export function useHostFeature(serverId: string | null | undefined, feature: ServerFeature): boolean {
  return useSessionStore((state) => selectHostFeature(state, serverId?.trim() ?? "", feature));
}

/** Says nothing of a host that has not answered yet. */
export function useHostLacksFeature(serverId: string, feature: ServerFeature): boolean {
  return useSessionStore((state) => selectAvailability(state, serverId, feature) === false);
}

function useAnswers<Answer>(
  serverIds: readonly string[],
  feature: ServerFeature,
  select: (state: Sessions, serverId: string, feature: ServerFeature) => Answer,
): ReadonlyMap<string, Answer> {
  // The selector makes a new array at each run. Comparing it item by item keeps the former one
  // while the answers are equal.
  const answers = useSessionStore((state) => serverIds.map((serverId) => select(state, serverId, feature)), shallow);
  // The map keeps its identity only while the caller passes the same array of ids: a new array,
  // even with equal ids, gives a new map.
  return useMemo(() => new Map(serverIds.map((serverId, index) => [serverId, answers[index]!])), [serverIds, answers]);
}

export function useHostFeatureMap(serverIds: readonly string[], feature: ServerFeature): ReadonlyMap<string, boolean> {
  return useAnswers(serverIds, feature, selectHostFeature);
}

/** Tells hosts that lack the feature from hosts that have not answered yet. */
export function useHostFeatureAvailabilityMap(
  serverIds: readonly string[],
  feature: ServerFeature,
): ReadonlyMap<string, boolean | null> {
  return useAnswers(serverIds, feature, selectAvailability);
}
