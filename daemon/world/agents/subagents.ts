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

interface Parent {
  /** Has the disk know which subagents there are. */
  write: () => Promise<void>;
  tell: (update: SubagentUpdate) => void;
}

type Fields = Pick<ProviderSubagentDescriptor, "title" | "description" | "toolCallId" | "parentSubagentId">;

/** The agents that a provider runs inside of one agent, each with a timeline of its own. */
export class Subagents {
  readonly #folder: string;
  readonly #lostPowerAt: number;
  readonly #agent: { id: string; provider: string };
  readonly #parent: Parent;
  readonly #subagents = new Map<string, Subagent>();

  constructor(
    { folder, lostPowerAt }: { folder: string; lostPowerAt: number },
    agent: { id: string; provider: string },
    parent: Parent,
  ) {
    this.#folder = join(folder, "subagents");
    this.#lostPowerAt = lostPowerAt;
    this.#agent = agent;
    this.#parent = parent;
  }

  get descriptors(): ProviderSubagentDescriptor[] {
    return [...this.#subagents.values()].map(({ descriptor }) => descriptor);
  }

  get(id: string): Subagent | undefined {
    return this.#subagents.get(id);
  }

  /** Takes up those of the daemon's last run. */
  restore(descriptors: readonly ProviderSubagentDescriptor[], now: Date): void {
    for (const descriptor of descriptors) {
      const isCutOff = descriptor.status === "running";
      const subagent = this.#open({ ...descriptor, status: isCutOff ? "canceled" : descriptor.status });
      if (isCutOff) this.#endCalls(subagent, now);
    }
  }

  #endCalls(subagent: Subagent, now: Date): void {
    try {
      for (const { item } of subagent.timeline.describeCutOff()) this.record(subagent, item, now);
    } catch (error) {
      console.error(`[Subagents] ${subagent.descriptor.id}:`, error); // The disk may be full.
    }
  }

  async start(fields: Fields, now: Date): Promise<Subagent> {
    const time = now.toISOString();
    const { id: parentAgentId, provider } = this.#agent;
    const descriptor = { id: newId(), parentAgentId, provider, ...fields, createdAt: time, updatedAt: time };
    const subagent = this.#open({ ...descriptor, status: "running" });
    await this.#publish(subagent);
    return subagent;
  }

  record(subagent: Subagent, item: AgentTimelineItem, now: Date): void {
    const timestamp = now.toISOString();
    const { id: subagentId, parentAgentId, provider } = subagent.descriptor;
    const position = subagent.timeline.append({ item, timestamp });
    this.#parent.tell({ kind: "timeline", parentAgentId, subagentId, provider, item, timestamp, ...position });
  }

  async end(subagent: Subagent, status: ProviderSubagentDescriptor["status"], now: Date): Promise<void> {
    subagent.descriptor = { ...subagent.descriptor, status, updatedAt: now.toISOString() };
    await this.#publish(subagent);
  }

  async #publish({ descriptor: subagent }: Subagent): Promise<void> {
    await this.#parent.write();
    this.#parent.tell({ kind: "upsert", subagent });
  }

  #open(descriptor: ProviderSubagentDescriptor): Subagent {
    const path = join(this.#folder, `${descriptor.id}.jsonl`);
    const subagent = {
      descriptor,
      timeline: new AgentTimeline(path, descriptor.provider, this.#lostPowerAt),
    };
    this.#subagents.set(descriptor.id, subagent);
    return subagent;
  }
}
