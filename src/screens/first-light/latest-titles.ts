import type { AgentSnapshot } from "@/session/agent-snapshot";

type Agents = ReadonlyMap<string, AgentSnapshot>;

const known = new WeakMap<Agents, ReadonlyMap<string, string>>();

/** What the newest agent of each workspace is about. Looked for once, however many rows ask. */
export function getLatestTitles(agents: Agents): ReadonlyMap<string, string> {
  const before = known.get(agents);
  if (before) return before;
  const titles = new Map<string, string>();
  const oldestFirst = [...agents.values()].toSorted((one, other) => Number(one.createdAt) - Number(other.createdAt));
  for (const { workspaceId, title, archivedAt } of oldestFirst)
    if (workspaceId && title && !archivedAt) titles.set(workspaceId, title);
  known.set(agents, titles);
  return titles;
}
