import { join } from "node:path";
import { z } from "zod";
import { buildNotificationPreview } from "../../../src/base/notification-preview.ts";
import {
  AgentSnapshotPayloadSchema,
  type AgentAttentionReason,
  type AgentSnapshotPayload,
} from "../../../src/protocol/agent-records.ts";
import { AgentSessionConfigSchema } from "../../../src/protocol/agent-session-config.ts";
import type { BrowserAutomationCommand } from "../../../src/protocol/browser-automation.ts";
import type { AgentStreamEvent } from "../../../src/protocol/stream-events.ts";
import type { AgentTimelineCursor, AgentTimelineItem } from "../../../src/protocol/timeline-items.ts";
import { ProviderSubagentDescriptorPayloadSchema } from "../../../src/protocol/timeline-messages.ts";
import type { BrowserHosts } from "../browser-hosts.ts";
import { JsonFile } from "../json-file.ts";
import { takeBack } from "../take-back.ts";
import { readTextFile, replaceTextFileAtOnce } from "../text-file.ts";
import { AgentTimeline } from "./agent-timeline.ts";
import type { Pace } from "./pace.ts";
import { Subagents, type SubagentUpdate } from "./subagents.ts";
import type { UnheardPrompts } from "./unheard-prompts.ts";

/** What its program gets besides what all agents of the provider get. Scripts have no use for it. */
const EquipmentSchema = z.object({
  env: z.record(z.string(), z.string()).optional(),
  ...AgentSessionConfigSchema.pick({
    systemPrompt: true,
    mcpServers: true,
    providerOptions: true,
    toolPolicy: true,
  }).shape,
});
type Equipment = z.infer<typeof EquipmentSchema>;

const AgentFileSchema = z.object({
  agent: AgentSnapshotPayloadSchema,
  subagents: z.array(ProviderSubagentDescriptorPayloadSchema),
  /** What files held before the agent changed them, and after which row of its timeline that was. Null: no file. */
  changedFiles: z.array(z.object({ path: z.string(), before: z.string().nullable(), seq: z.number() })),
  /** Under which the agent was made, so that a repeated request doesn't make another. */
  creationKey: z.string().optional(),
  equipment: EquipmentSchema.default({}),
  /** Older versions leave this out. Of theirs, only scripted agents can be taken back. */
  isScripted: z.boolean().optional(),
  /** What its conversation has last heard of the host's instructions. */
  briefing: z.string().optional(),
  /**
   * How long its timeline's file was when it was last read for what the agent has not heard. An older version leaves this
   * out whenever it writes.
   */
  readLength: z.number().optional(),
  /** The latest unheard prompt at that time. One that came later may be missing in the timeline. */
  readUnheard: z.number().optional(),
});
export type AgentFile = z.infer<typeof AgentFileSchema>;

/** Something that happened to an agent. Only what stands in its timeline has a position. */
export type AgentNews =
  | { kind: "event"; event: AgentStreamEvent; timestamp: string; position?: AgentTimelineCursor }
  | { kind: "replacement"; epoch: string }
  | { kind: "subagent"; update: SubagentUpdate };

export interface AgentHost {
  serverId: string;
  pace: Pace;
  browserHosts: BrowserHosts;
  /** Whether somebody reads what it says anyway. */
  isRead: (reason: AgentAttentionReason) => boolean;
  /** The agent's folder. */
  folder: string;
  /** When the machine last went down while the daemon was at work; 0 when it never did. */
  lostPowerAt: number;
  changed: (agent: AgentSnapshotPayload) => unknown;
  tell: (news: AgentNews) => void;
}

/** What the daemon knows of an agent, on the disk and for everyone who follows it. */
export class AgentRecord {
  readonly subagents: Subagents;
  readonly creationKey: string | undefined;
  readonly equipment: Equipment;
  /** It plays scripts of the daemon's own, and no program is behind it. */
  readonly isScripted: boolean;
  readonly timeline: AgentTimeline;
  readonly unheard: UnheardPrompts;
  pace: Pace;
  protected readonly host: AgentHost;
  protected changedFiles: AgentFile["changedFiles"];
  readonly #file: JsonFile<typeof AgentFileSchema>;
  #snapshot: AgentSnapshotPayload;
  #briefing: string;
  #readLength: number;
  #readUnheard: number;

  /** Nothing when the folder holds no agent. */
  static readFile = (folder: string): Promise<AgentFile | undefined> => agentFileIn(folder).readIfSound();

  constructor(host: AgentHost, saved: AgentFile, timeline: AgentTimeline, unheard: UnheardPrompts) {
    this.host = host;
    this.pace = host.pace;
    this.timeline = timeline;
    this.unheard = unheard;
    this.creationKey = saved.creationKey;
    this.equipment = saved.equipment;
    this.isScripted = saved.isScripted ?? saved.agent.capabilities.supportsRewindBoth;
    this.changedFiles = saved.changedFiles;
    this.#snapshot = saved.agent;
    this.#briefing = saved.briefing ?? "";
    this.#readLength = saved.readLength ?? 0;
    this.#readUnheard = saved.readUnheard ?? 0;
    this.#file = agentFileIn(host.folder);
    this.subagents = new Subagents(host, saved.agent, {
      write: () => this.write(),
      tell: (update) => host.tell({ kind: "subagent", update }),
    });
  }

  get id(): string {
    return this.#snapshot.id;
  }

  get snapshot(): AgentSnapshotPayload {
    return this.#snapshot;
  }

  /** What its conversation has last heard of the host's instructions. */
  get briefing(): string {
    return this.#briefing;
  }

  noteBriefing(text: string): void {
    if (text === this.#briefing) return;
    this.#briefing = text;
    this.save();
  }

  /** The next start need not read the timeline for what is not heard, unless it has changed by then. */
  protected noteRead(): void {
    this.#readLength = this.timeline.fileLength;
    this.#readUnheard = this.unheard.last;
    this.save();
  }

  change(change: Partial<AgentSnapshotPayload>): void {
    this.#snapshot = { ...this.#snapshot, ...change, updatedAt: this.pace.now().toISOString() };
    this.save();
    this.host.changed(this.#snapshot);
  }

  /** For what a client has asked for. Resolves when it is on the disk; a change that can't be written is taken back. */
  async changeForGood(change: Partial<AgentSnapshotPayload>): Promise<void> {
    const before = this.#snapshot;
    this.change(change);
    try {
      await this.write();
    } catch (error) {
      this.change(takeBack(this.#snapshot, change, before));
      throw error;
    }
  }

  /** Writes it into the timeline, tells of it, and gives its place. Throws when it can't be written. */
  record(item: AgentTimelineItem, turnId?: string): AgentTimelineCursor {
    const timestamp = this.pace.now().toISOString();
    const position = this.timeline.append({ item, turnId, timestamp });
    const event = { type: "timeline" as const, provider: this.#snapshot.provider, item, turnId };
    this.host.tell({ kind: "event", event, timestamp, position });
    return position;
  }

  /** For what is said as the agent stops: it stops, and people are told why, also when that can't be written. */
  note(item: AgentTimelineItem, turnId?: string): void {
    try {
      this.record(item, turnId);
    } catch (error) {
      console.error(`[Agent] ${this.id}:`, error);
      this.#noteUnwritten(item, turnId);
    }
  }

  /** For its person, in the turn that it is at. */
  warn(message: string): void {
    this.note({ type: "notification", level: "warning", message }, this.#snapshot.activeTurn?.turnId);
  }

  #noteUnwritten(item: AgentTimelineItem, turnId?: string): void {
    try {
      this.timeline.addUnwritten({ item, turnId, timestamp: this.pace.now().toISOString() });
      this.host.tell({ kind: "replacement", epoch: this.timeline.epoch });
    } catch {
      // The conversation can't even be read, which is logged already.
    }
  }

  tell(event: AgentStreamEvent): void {
    this.host.tell({ kind: "event", event, timestamp: this.pace.now().toISOString() });
  }

  /** Does something with a browser tab of a desktop window. */
  useBrowser(command: BrowserAutomationCommand): Promise<Record<string, unknown>> {
    const { id: agentId, cwd, workspaceId } = this.#snapshot;
    return this.host.browserHosts.use({ agentId, cwd, workspaceId }, command);
  }

  /** Has the agent call for its person, with a few words of a text that may be long and in markdown. */
  callForAttention(reason: AgentAttentionReason, text: string): void {
    const timestamp = this.pace.now().toISOString();
    this.change({ requiresAttention: true, attentionReason: reason, attentionTimestamp: timestamp });
    const { id: agentId, workspaceId, provider, title } = this.#snapshot;
    const data = { serverId: this.host.serverId, workspaceId, agentId, reason };
    const notification = { title: title ?? "Agent", body: buildNotificationPreview(text) ?? text, data };
    const shouldNotify = !this.host.isRead(reason);
    this.tell({ type: "attention_required", provider, reason, timestamp, shouldNotify, notification });
  }

  /** A person has seen what the agent wanted. */
  clearAttention(): void {
    if (this.#snapshot.requiresAttention) this.change({ requiresAttention: false, attentionReason: null });
  }

  /** For the conversation from which this one goes on. The timeline doesn't have it, since it came as an attachment. */
  protected keepEarlier(conversation: string): void {
    replaceTextFileAtOnce(this.#earlierPath, conversation);
  }

  /** Null when the agent has begun afresh. */
  readEarlier(): Promise<string | null> {
    return readTextFile(this.#earlierPath);
  }

  get #earlierPath(): string {
    return join(this.host.folder, "earlier.txt");
  }

  /** To be called before the agent changes a file, so that a rewind can bring back what it held. */
  keepFile(path: string, before: string | null): void {
    this.changedFiles.push({ path, before, seq: this.timeline.maxSeq });
    this.save();
  }

  /** Resolves when no write is under way. */
  get written(): Promise<void> {
    return this.#file.written;
  }

  /** Resolves when the disk has the agent as it is now. Its timeline needs no such care. */
  write(): Promise<void> {
    const { changedFiles, creationKey, equipment, isScripted } = this;
    return this.#file.write({
      agent: this.#snapshot,
      subagents: this.subagents.descriptors,
      changedFiles,
      creationKey,
      equipment,
      isScripted,
      briefing: this.#briefing,
      readLength: this.#readLength,
      readUnheard: this.#readUnheard,
    });
  }

  /** Writes in the background, and logs a failure. */
  save(): void {
    this.write().catch((error: unknown) => console.error(`[Agent] ${this.id}:`, error));
  }
}

function agentFileIn(folder: string): JsonFile<typeof AgentFileSchema> {
  return new JsonFile(join(folder, "agent.json"), AgentFileSchema);
}
