import { moveById, removeById } from "@/base/keyed-list";
import type { AgentProfile } from "@/protocol/agent-profiles";
import type { AgentProfilesChange } from "./use-agent-profiles";

/** A profile as the editor gives it. */
export type AgentProfileFields = Pick<
  AgentProfile,
  "name" | "icon" | "color" | "provider" | "model" | "modeId" | "thinkingOptionId" | "featureValues" | "notes"
>;

export function generateAgentProfileId(): string {
  return `agent_profile_${Date.now().toString(36)}_${Math.random().toString(36).slice(2)}`;
}

/** Nothing is left of the old one but its id and place. */
export const replaceProfile =
  (id: string, fields: AgentProfileFields): AgentProfilesChange =>
  (profiles) =>
    profiles.some((profile) => profile.id === id)
      ? profiles.map((profile) => (profile.id === id ? { id, ...fields } : profile))
      : profiles;

/** Once for each id: the host may have it already, although its answer got lost. */
export const addProfile =
  (fields: AgentProfileFields, id = generateAgentProfileId()): AgentProfilesChange =>
  (profiles) => {
    const replaced = replaceProfile(id, fields)(profiles);
    return replaced === profiles ? [...profiles, { id, ...fields }] : replaced;
  };

export const removeProfile =
  (id: string): AgentProfilesChange =>
  (profiles) =>
    removeById(profiles, id);

/** By one place up (-1) or down (1). */
export const moveProfile =
  (id: string, delta: -1 | 1): AgentProfilesChange =>
  (profiles) =>
    moveById(profiles, id, delta);
