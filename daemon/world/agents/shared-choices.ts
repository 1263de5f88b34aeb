import type { AgentSnapshotPayload } from "../../../src/protocol/agent-records.ts";

type Choices = Pick<AgentSnapshotPayload, "availableModes" | "features" | "capabilities">;

/** Thousands of agents can do and choose the same. What is equal is kept once. */
export class SharedChoices {
  readonly #known = new Map<string, Choices>();

  /** Gives the same agent, with what others know already. */
  share(agent: AgentSnapshotPayload): AgentSnapshotPayload {
    const { availableModes, features, capabilities } = agent;
    const choices = { availableModes, features, capabilities };
    const text = JSON.stringify(choices);
    const first = this.#known.get(text);
    if (!first) this.#known.set(text, choices);
    return first ? { ...agent, ...first } : agent;
  }
}
