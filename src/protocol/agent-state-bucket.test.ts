import { expect, test } from "vitest";
import { deriveAgentStateBucket, deriveWorkspaceStateBucket, type AgentState } from "./agent-state-bucket.ts";

test.each<[string, AgentState]>([
  ["needs_input", { status: "running", pendingPermissionCount: 1 }],
  ["needs_input", { status: "idle", requiresAttention: true, attentionReason: "permission" }],
  ["failed", { status: "error" }],
  ["failed", { status: "idle", requiresAttention: true, attentionReason: "error" }],
  ["running", { status: "running", requiresAttention: true, attentionReason: "finished" }],
  ["running", { status: "initializing" }],
  ["attention", { status: "idle", requiresAttention: true, attentionReason: null }],
  ["done", { status: "idle", requiresAttention: false, attentionReason: "finished" }],
  ["done", { status: "closed", pendingPermissionCount: 0 }],
])("%s: %o", (bucket, agent) => {
  expect(deriveAgentStateBucket(agent)).toBe(bucket);
});

test.each<[string, AgentState]>([
  ["failed", { status: "error", requiresAttention: true, attentionReason: "error" }],
  ["done", { status: "error", requiresAttention: false }],
  // A daemon that does not tell whether anyone has seen it.
  ["failed", { status: "error" }],
  ["running", { status: "running", requiresAttention: false }],
])("a workspace is %s by an agent that is %o", (bucket, agent) => {
  expect(deriveWorkspaceStateBucket(agent)).toBe(bucket);
});
