import { describe, expect, expectTypeOf, test } from "vitest";
import { WorkspaceProjectDescriptorPayloadSchema } from "@/protocol/project-records";
import { WorkspaceDescriptorPayloadSchema } from "@/protocol/workspace-records";
import { normalizeAgentSnapshot } from "@/session/agent-snapshot";
import type { StreamItem } from "@/session/timeline/stream-item";
import { normalizeProjectDescriptor, normalizeWorkspaceDescriptor } from "@/session/workspace-descriptors";
import { createAgentSnapshot } from "../../../tests/fakes/agent-snapshot";
import {
  parseAgentRow,
  parseProjectRow,
  parseTimelineRow,
  parseWorkspaceRow,
  serializeRecord,
  type ReplicaRecord,
} from "./row-formats";
import type { HeldTimeline, StoredTimeline, StoredTimelineItem } from "./stored-timeline";

const timestamp = new Date("2026-01-01T00:00:00.123Z");
const rowOf = (id: string, record: ReplicaRecord) => ({
  serverId: "host",
  kind: record.kind,
  id,
  payload: serializeRecord(record),
});

test.each([
  ["running without an id", { status: "running", lastUserMessageAt: "2026-01-01T00:00:00.000Z" }],
  ["running", { activeTurn: { turnId: "t", startedAt: null } }],
  ["idle, though its status says otherwise", { status: "running", activeTurn: null }],
] as const)("an agent comes back with its turn: %s", (_, payload) => {
  const snapshot = createAgentSnapshot({ id: "a", ...payload, requiresAttention: true, attentionReason: "error" });
  const value = {
    ...normalizeAgentSnapshot(snapshot, "host"),
    lastActivityAt: timestamp,
    projectPlacement: null,
  };
  const modes = [{ id: "plan", label: "Plan" }];
  expect(parseAgentRow(rowOf("a", { kind: "agent", value: { ...value, availableModes: modes } }))).toEqual(value);
});

test("a workspace and its project come back as they were", () => {
  const git = { currentBranch: "main", aheadBehind: { ahead: 1, behind: 0 }, isDirty: null };
  const script = { scriptName: "web", type: "service", hostname: "h", port: 80, lifecycle: "running", health: null };
  const names = { projectId: "p", projectDisplayName: "Supper", projectRootPath: "/p", projectKind: "git" };
  const workspace = normalizeWorkspaceDescriptor(
    WorkspaceDescriptorPayloadSchema.parse({
      ...names,
      id: "w",
      workspaceKind: "worktree",
      name: "Soup",
      labels: ["Bug"],
      status: "running",
      statusEnteredAt: timestamp.toISOString(),
      activityAt: "2026-01-01T00:00:00Z",
      scripts: [script],
      gitRuntime: git,
      githubRuntime: { pullRequest: null },
      syncSeq: 4,
    }),
  );
  expect(parseWorkspaceRow(rowOf("w", { kind: "workspace", value: workspace }))).toEqual(workspace);
  const project = normalizeProjectDescriptor(WorkspaceProjectDescriptorPayloadSchema.parse(names));
  expect(parseProjectRow(rowOf("p", { kind: "project", value: project }))).toEqual(project);
});

const item = (seq: number, more: object = { kind: "assistant_message", text: "Hi" }) =>
  ({ id: `${seq}`, timestamp, timelineCursor: { epoch: "e", seq }, ...more }) as StreamItem;

describe("a timeline", () => {
  const items = [item(3), item(4), item(5)];
  const whole: StoredTimeline = { agentId: "a", items, range: { epoch: "e", startSeq: 3, endSeq: 5 }, hasOlder: true };
  const stored = (timeline: Partial<HeldTimeline>) =>
    parseTimelineRow(rowOf("a", { kind: "timeline", value: { ...whole, ...timeline } }));

  test("of a few whole items comes back as it was, but for prompts on their way", () => {
    const call = { callId: "c", name: "bash", detail: { type: "plain_text", text: "ls" } } as const;
    const kinds: StreamItem[] = [
      item(3, { kind: "user_message", text: "Go", clientMessageId: "m", messageId: "n", turnId: "t" }),
      item(4, {
        kind: "tool_call",
        payload: { source: "agent", data: { provider: "claude", ...call, status: "failed", error: "no" } },
      }),
      item(5, {
        kind: "plugin",
        pluginId: "p",
        pluginItemId: "1",
        itemKind: "k",
        version: 0,
        data: [null],
      }),
    ];
    const prompt: StreamItem = { kind: "user_message", id: "x", clientMessageId: "x", timestamp, text: "Wait" };
    expect(stored({ items: kinds.slice(0, 2), head: [...kinds.slice(2), prompt] })).toEqual({ ...whole, items: kinds });
  });

  const many = Array.from({ length: 51 }, (_, index) => item(index));
  test.each<[string, Partial<StoredTimeline>, number]>([
    ["is longer than what is kept", { items: many, range: { epoch: "e", startSeq: 0, endSeq: 50 } }, 50],
    ["lost a picture", { items: [...items, item(5, { kind: "user_message", text: "See", images: [{}] })] }, 4],
    ["has gone on without an item", { range: { epoch: "e", startSeq: 3, endSeq: 6 } }, 3],
    ["begins within the items", { range: { epoch: "e", startSeq: 4, endSeq: 5 } }, 3],
    ["is of another epoch", { range: { epoch: "f", startSeq: 3, endSeq: 5 } }, 3],
    ["has gaps", { range: { epoch: "e", startSeq: 3, endSeq: 5, retainedRanges: [{ startSeq: 0, endSeq: 1 }] } }, 3],
  ])("is only something to show when it %s", (_, timeline, count) => {
    const { items: kept, range, hasOlder } = stored(timeline);
    expect([kept.length, range, hasOlder]).toEqual([count, null, false]);
    expect(kept.at(-1)?.id).toBe(`${timeline.items?.at(-1)?.id ?? 5}`);
  });

  test("has a place for every field of an item: one that the format does not name would cost the whole row", () => {
    type FieldOf<Item> = Item extends unknown ? keyof Item : never;
    type Left = "images" | "attachments" | "payload";
    expectTypeOf<Exclude<FieldOf<StreamItem>, FieldOf<StoredTimelineItem> | Left>>().toBeNever();
  });
});
