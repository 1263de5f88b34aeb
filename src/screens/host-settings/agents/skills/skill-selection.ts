import type { TFunction } from "i18next";
import type { AgentSkillOperation, AgentSkillSelection, AgentSkillsStatus } from "@/protocol/agent-skills";

export function isSkillSelected(selection: AgentSkillSelection, name: string): boolean {
  return selection.mode === "all" || selection.skills.includes(name);
}

/** A choice that changes by one skill. With all of them there is nothing to choose. */
export function toggleSkill(selection: AgentSkillSelection, name: string): AgentSkillSelection {
  if (selection.mode === "all") return selection;
  const { skills } = selection;
  return {
    mode: "custom",
    skills: skills.includes(name) ? skills.filter((other) => other !== name) : [...skills, name].toSorted(),
  };
}

/** What is left to do is news only where something would come or change. */
export function resolveSkillsState({ state, ops }: AgentSkillsStatus): AgentSkillsStatus["state"] {
  return state === "drift" && ops.every(({ kind }) => kind === "delete") ? "up-to-date" : state;
}

/** What an update would do, a line each: first what comes, then what changes. */
export function formatUpdateMessage(ops: readonly AgentSkillOperation[], t: TFunction): string {
  return ops
    .filter(({ kind }) => kind !== "delete")
    .toSorted((one, other) => one.kind.localeCompare(other.kind) || one.name.localeCompare(other.name))
    .map(({ kind, name }) => `${t(`settings.host.skills.operations.${kind}`)} ${name}`)
    .join("\n");
}
