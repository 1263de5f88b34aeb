/*
 * Writes records with serializeRecord, reads them back with the parser of their kind, and compares
 * the two. The values are built by the same normalizers that the app uses, so they have the form
 * that the cache is given. Most of a record has to survive unchanged; the tests also pin down
 * where it may not: modes are left out, an open entry becomes a settled one, and a long timeline
 * is cut.
 */
import { describe, expect, test } from "vitest";
import { WorkspaceProjectDescriptorPayloadSchema } from "@/protocol/project-records";
import { WorkspaceDescriptorPayloadSchema } from "@/protocol/workspace-records";
import { normalizeAgentSnapshot } from "@/session/agent-snapshot";
import type { TimelineRecord } from "@/session/timeline/timeline-record";
import { createUserMessage } from "@/session/timeline/user-message";
import { normalizeProjectDescriptor, normalizeWorkspaceDescriptor } from "@/session/workspace-descriptors";
import { createAgentSnapshot } from "../../../tests/fakes/agent-snapshot";
import { createTimelineRecord } from "../../../tests/fakes/timeline-record";
import {
  parseAgentRow,
  parseProjectRow,
  parseTimelineRow,
  parseWorkspaceRow,
  serializeRecord,
  type ReplicaRecord,
} from "./row-formats";

/**
 * Has milliseconds, so a format that rounds to seconds would show.
 */
const timestamp = new Date("2026-01-01T00:00:00.123Z");
/**
 * Takes the kind from the record, but the id from the caller. It has to match the id inside the
 * record, or the agent, workspace and project parsers throw.
 */
const rowOf = (id: string, record: ReplicaRecord) => ({
  serverId: "host",
  kind: record.kind,
  id,
  payload: serializeRecord(record),
});

const permission = { id: "1", provider: "claude", name: "bash", kind: "tool" } as const;

test.each([
  ["running without an id", { status: "running", lastUserMessageAt: "2026-01-01T00:00:00.000Z" }],
  ["running", { activeTurn: { turnId: "t", startedAt: null } }],
  ["idle, though its status says otherwise", { status: "running", activeTurn: null }],
] as const)("an agent comes back with its turn and what it waits for: %s", (_, payload) => {
  const attention = { requiresAttention: true, attentionReason: "error" as const };
  const snapshot = createAgentSnapshot({ id: "a", ...payload, ...attention, pendingPermissions: [permission] });
  // Sets the placement to null because that is how an agent without one comes back from its row.
  const value = {
    ...normalizeAgentSnapshot(snapshot, "host"),
    lastActivityAt: timestamp,
    projectPlacement: null,
  };
  // The mode goes only into what is written. The expected value is without it, since the row is
  // not meant to bring it back.
  const modes = [{ id: "plan", label: "Plan" }];
  expect(parseAgentRow(rowOf("a", { kind: "agent", value: { ...value, availableModes: modes } }))).toEqual(value);
});

test("a workspace and its project come back as they were", () => {
  // The nulls here and in the script and pull request have to come back as null, not as missing
  // fields.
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
  // The same names describe the project inside the workspace and the project itself, which is
  // filed under its projectId, "p".
  const project = normalizeProjectDescriptor(WorkspaceProjectDescriptorPayloadSchema.parse(names));
  expect(parseProjectRow(rowOf("p", { kind: "project", value: project }))).toEqual(project);
});

const stored = (record: TimelineRecord, hasOlder = true) =>
  parseTimelineRow(rowOf("a", { kind: "timeline", value: { agentId: "a", record, hasOlder } }));

describe("a timeline", () => {
  test("comes back as it was, and what streamed counts as settled", () => {
    const shell = { type: "shell", command: "ls" } as const;
    const record = createTimelineRecord([
      { type: "user_message", text: "Go", clientMessageId: "m" },
      { type: "tool_call", callId: "c", name: "bash", detail: shell, status: "failed", error: "no" },
      { type: "plugin", id: "1", pluginId: "p", kind: "k", version: 0, data: [null] },
    ]);
    const { entries } = record;
    // The last entry is handed over as the open one. It has to come back as the third of the
    // entries, just as in the record that never had it open.
    expect(stored({ ...record, entries: entries.slice(0, 2), open: entries[2]! })).toEqual({
      agentId: "a",
      record,
      hasOlder: true,
    });
  });

  test("remembers what a prompt came with, also of a host that echoes only its text", () => {
    const record = createTimelineRecord([{ type: "user_message", text: "Look" }]);
    const note = { type: "text", mimeType: "text/plain", title: "Notes", text: "" } as const;
    const sent = createUserMessage({ id: "m", text: "Look", timestamp, attachments: [note] });
    // What was sent sits beside the item that the host echoed, which has only the text. The
    // attachments can therefore come back only if this part is stored as well.
    const entries = record.entries.map((entry) => ({ ...entry, sent }));
    expect(stored({ ...record, entries }).record.entries[0]?.sent?.attachments).toEqual([note]);
  });

  test("that is too long loses its beginning, and says so", () => {
    const many = Array.from({ length: 60 }, (_, index) => ({ type: "reasoning" as const, text: `${index}` }));
    // Numbered from 3, the 60 entries end at 62. The last 50 are kept, so the range has to start
    // at 62 - 50 + 1 = 13, and hasOlder turns from false to true.
    const { record, hasOlder } = stored(createTimelineRecord(many, 3), false);
    expect([record.entries.length, record.range, hasOlder]).toEqual([
      50,
      { epoch: "e", startSeq: 13, endSeq: 62 },
      true,
    ]);
  });
});
