import type { AgentSnapshotPayload } from "../../../src/protocol/agent-records.ts";

/** What a scripted agent may do unasked: only plan, nothing, change files, or everything. */
export type Freedom = "plan" | "ask" | "edit" | "everything";

const byTier = new Map<string | undefined, Freedom>([
  ["planning", "plan"],
  ["safe", "ask"],
  ["dangerous", "everything"],
]);

/** What the agent may do without asking, by what is chosen at the moment: that can change in the middle of a turn. */
export function readFreedom({
  availableModes,
  currentModeId,
  features = [],
}: Pick<AgentSnapshotPayload, "availableModes" | "currentModeId" | "features">): Freedom {
  const isOn = (id: string) => features.some((feature) => feature.id === id && feature.value === true);
  const freedom = byTier.get(availableModes.find(({ id }) => id === currentModeId)?.colorTier) ?? "edit";
  if (freedom === "plan" || isOn("plan_mode")) return "plan";
  return isOn("auto_accept") ? "everything" : freedom;
}
