import { newId } from "../../../src/base/random.ts";
import { PARENT_AGENT_ID_LABEL } from "../../../src/protocol/agent-labels.ts";
import type { WorkspaceInitialAgent } from "../../../src/protocol/creation-records.ts";
import type { WorkspaceDescriptorPayload } from "../../../src/protocol/workspace-records.ts";
import type { Advance } from "../creations.ts";
import type { World } from "../world.ts";
import type { Prompt } from "./unheard-prompts.ts";

/**
 * Makes an agent in a workspace, and gives it its first prompt if there is one. An agent that is there already under the
 * same key only gets what it has not had yet.
 */
export async function makeAgent(
  { agents }: World,
  { id: workspaceId, workspaceDirectory }: WorkspaceDescriptorPayload,
  wanted: Omit<WorkspaceInitialAgent, "attachments"> & { attachments?: Prompt["attachments"]; creationKey?: string },
  promptIds: Partial<Prompt>,
  advance: Advance,
): Promise<void> {
  if (wanted.outputSchema)
    throw new Error("Agents of this host answer in words: none can be had to fill in an outputSchema.");
  const { agentId: id = newId(), config, callerAgentId, initialPrompt: text = "", images, attachments } = wanted;
  const agent =
    agents.findMade(wanted.creationKey) ??
    (await agents.create({
      id,
      config: { ...config, cwd: config.cwd || workspaceDirectory },
      workspaceId,
      labels: { ...wanted.labels, ...(callerAgentId && { [PARENT_AGENT_ID_LABEL]: callerAgentId }) },
      firstPrompt: text,
      creationKey: wanted.creationKey,
      env: wanted.env,
    }));
  advance({ phase: "agent_ready", agentId: agent.id, agent: agent.snapshot });
  const hasPrompt = text || images?.length || attachments?.length;
  if (!hasPrompt || agent.timeline.maxSeq > 0) return;
  await agent.prompt({ text, images, attachments, ...promptIds });
  advance({ phase: "prompt_started", agent: agent.snapshot });
}
