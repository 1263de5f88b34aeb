/*
 * Feeds sample messages to the schema of all session input and compares what comes out. The first
 * table checks values after parsing, the second only whether a message is accepted, and the last
 * tests look at defaults, trimming and capability flags. The samples are built from a few base
 * objects by spreading, so a case shows just what differs from a valid message.
 */
import { expect, test } from "vitest";
import { AgentCapabilityFlagsSchema } from "./agent-records.ts";
import { SessionInboundMessageSchema } from "./session-messages.ts";

const issue = { type: "github_issue", mimeType: "application/github-issue", number: 1, title: "t", url: "u" };
const forgeIssue = { ...issue, type: "forge_issue", mimeType: "application/ruvak-forge-issue" };
const text = { type: "text", mimeType: "text/plain", text: "t" };
const config = { provider: "p", cwd: "/" };
const create = { type: "agent.create.request", requestId: "r", config };
/**
 * The same creation under the other type. Here a bad attachment is dropped, while in `create` it
 * makes the whole message fail.
 */
const oldCreate = { ...create, type: "create_agent_request" };

test.each([
  ["one bad entry", [issue, { type: "later" }, { ...issue, number: 0 }], [issue]],
  ["no list", "text", []],
  ["a default to fill in", [forgeIssue], [{ ...forgeIssue, forge: "github" }]],
  [
    "contexts",
    [
      { ...text, contextKind: "later" },
      { ...text, contextKind: "chat_history" },
    ],
    [text, { ...text, contextKind: "chat_history" }],
  ],
])("attachments with %s never hold back a message", (_, attachments, expected) => {
  // The empty `labels` are not in the input: parsing adds them.
  expect(SessionInboundMessageSchema.parse({ ...oldCreate, attachments })).toEqual({
    ...oldCreate,
    labels: {},
    attachments: expected,
  });
});

const titled = (title: unknown) => ({ ...create, config: { ...config, title } });
const allowing = (preapproved: unknown) => ({
  ...create,
  config: { ...config, toolPolicy: { preapproved: [preapproved] } },
});
/**
 * The spaces around "s" are there for the trimming test at the end.
 */
const tool = { kind: "mcp", server: " s ", tool: "t" };
/**
 * Lacks the required `idempotencyKey`, so each case that spreads it has to give one.
 */
const subscribe = { type: "creation.subscribe.request", requestId: "r", kind: "agent" };
const fetchPage = (page: unknown) => ({ type: "fetch_agents_request", requestId: "r", page });

test.each([
  ["a creation with a bad attachment", { ...create, attachments: [issue, {}] }, false],
  ["a chosen id", { ...create, agentId: "0b0e7a4c-5c1e-4c39-9d3a-0f4a6f6f8a11" }, true],
  ["a chosen id of another form", { ...create, agentId: "a1" }, false],
  ["a long title after trimming", titled(`${" ".repeat(200)}a`), true],
  ["a title too long", titled("a".repeat(201)), false],
  ["a blank title", titled("  "), false],
  ["no title", titled(null), true],
  ["an allowed tool", allowing(tool), true],
  ["an allowed tool with more to it", allowing({ ...tool, always: true }), false],
  ["a key too long", { ...subscribe, idempotencyKey: "k".repeat(513) }, false],
  ["the longest key", { ...subscribe, idempotencyKey: "k".repeat(512) }, true],
  ["an empty key", { ...subscribe, idempotencyKey: "" }, false],
  ["the longest page", fetchPage({ limit: 200 }), true],
  ["a page too long", fetchPage({ limit: 201 }), false],
  ["a resume without a handle", { type: "resume_agent_request", requestId: "r" }, false],
  ["a resume with none", { type: "resume_agent_request", requestId: "r", handle: null }, true],
  ["attention of several", { type: "clear_agent_attention", agentId: ["a", "b"] }, true],
])("%s: valid %s", (_, message, valid) => {
  // `safeParse` reports a failure instead of throwing, so good and bad messages can share one
  // table.
  expect(SessionInboundMessageSchema.safeParse(message).success).toBe(valid);
});

test("what is sent carries its defaults and trimmed texts", () => {
  expect(SessionInboundMessageSchema.parse({ type: "close_items_request", requestId: "r" })).toMatchObject({
    agentIds: [],
    terminalIds: [],
  });
  // Only `server` changes, from " s " to "s".
  expect(SessionInboundMessageSchema.parse(allowing(tool))).toMatchObject(allowing({ ...tool, server: "s" }));
});

test("an agent may have capabilities that are new, as long as they are flags", () => {
  // The required flags. The rewind flags are left out so that their default of false shows.
  const known = ["Streaming", "SessionPersistence", "DynamicModes", "McpServers", "ReasoningStream", "ToolInvocations"];
  const flags = Object.fromEntries(known.map((name) => [`supports${name}`, true]));
  expect(AgentCapabilityFlagsSchema.parse({ ...flags, later: true })).toMatchObject({
    later: true,
    supportsRewindBoth: false,
  });
  // A new flag is kept when it is a boolean; any other value fails the whole object.
  expect(AgentCapabilityFlagsSchema.safeParse({ ...flags, later: "yes" }).success).toBe(false);
});
