import { join } from "node:path";
import { newId } from "../../../src/base/random.ts";
import type { PayloadOf } from "../../../src/client/message-types.ts";
import type { AgentTimelineItem } from "../../../src/protocol/timeline-items.ts";
import type { ProviderSubagentDescriptor } from "../../../src/protocol/timeline-messages.ts";
import { AgentTimeline } from "./agent-timeline.ts";

export type SubagentUpdate = PayloadOf<"agent.provider_subagents.update">;
export interface Subagent {
  descriptor: ProviderSubagentDescriptor;
  timeline: AgentTimeline;
}

type Fields = Pick<ProviderSubagentDescriptor, "title" | "description" | "toolCallId" | "parentSubagentId">;

/** The agents that a provider runs inside of one agent, each with a timeline of its own. */
export class Subagents {
  readonly #folder: string;
  readonly #parent: { id: string; provider: string };
  readonly #tell: (update: SubagentUpdate) => void;
  readonly #subagents = new Map<string, Subagent>();

  constructor(folder: string, parent: { id: string; provider: string }, tell: (update: SubagentUpdate) => void) {
    this.#folder = folder;
    this.#parent = parent;
    this.#tell = tell;
  }

  get descriptors(): ProviderSubagentDescriptor[] {
    return [...this.#subagents.values()].map(({ descriptor }) => descriptor);
  }

  get written(): Promise<unknown> {
    return Promise.all([...this.#subagents.values()].map(({ timeline }) => timeline.written));
  }

  get(id: string): Subagent | undefined {
    return this.#subagents.get(id);
  }

  /** Takes up those of the daemon's last run. */
  async restore(descriptors: readonly ProviderSubagentDescriptor[]): Promise<void> {
    for (const descriptor of descriptors) {
      const status = descriptor.status === "running" ? "canceled" : descriptor.status;
      await this.#open({ ...descriptor, status });
    }
  }

  async start(fields: Fields, now: Date): Promise<Subagent> {
    const time = now.toISOString();
    const { id: parentAgentId, provider } = this.#parent;
    const descriptor = { id: newId(), parentAgentId, provider, ...fields, createdAt: time, updatedAt: time };
    const subagent = await this.#open({ ...descriptor, status: "running" });
    this.#tell({ kind: "upsert", subagent: subagent.descriptor });
    return subagent;
  }

  record(subagent: Subagent, item: AgentTimelineItem, now: Date): void {
    const timestamp = now.toISOString();
    const { id: subagentId, parentAgentId, provider } = subagent.descriptor;
    const position = subagent.timeline.append({ item, timestamp });
    this.#tell({ kind: "timeline", parentAgentId, subagentId, provider, item, timestamp, ...position });
  }

  end(subagent: Subagent, status: ProviderSubagentDescriptor["status"], now: Date): void {
    subagent.descriptor = { ...subagent.descriptor, status, updatedAt: now.toISOString() };
    this.#tell({ kind: "upsert", subagent: subagent.descriptor });
  }

  async #open(descriptor: ProviderSubagentDescriptor): Promise<Subagent> {
    const path = join(this.#folder, `${descriptor.id}.jsonl`);
    const subagent = { descriptor, timeline: await AgentTimeline.open(path, descriptor.provider) };
    this.#subagents.set(descriptor.id, subagent);
    return subagent;
  }
}
