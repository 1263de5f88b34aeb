/*
 * Checks which agents of a workspace may have tabs, which open by themselves, and that the
 * selector returns the same object while both sets keep their ids.
 */
import { expect, test } from "vitest";
import type { AgentSnapshot } from "@/session/agent-snapshot";
import type { SessionState } from "@/session/session-state";
import { createAgentVisibilitySelector } from "./agent-visibility";

const agent = (id: string, fields: Partial<AgentSnapshot> = {}) =>
  [id, { id, workspaceId: "w", archivedAt: null, parentAgentId: null, ...fields }] as [string, AgentSnapshot];
/**
 * Each session also has two agents known only by their details. The one called "far" lives in
 * workspace "v".
 */
const session = (...agents: [string, AgentSnapshot][]) =>
  ({
    agents: new Map(agents),
    agentDetails: new Map([agent("detail"), agent("far", { workspaceId: "v" })]),
  }) as unknown as SessionState;

test("a workspace's own agents may have tabs, and those whose parent is here don't come by themselves", () => {
  const select = createAgentVisibilitySelector(" w ");
  const agents = [
    agent("root"),
    agent("child", { parentAgentId: "root" }),
    agent("sent", { parentAgentId: "far" }),
    agent("gone", { archivedAt: new Date() }),
    agent("other", { workspaceId: "v" }),
  ];
  const visibility = select(session(...agents));
  // "gone" is archived and "other" lives in "v", so both drop out. "child" stays but doesn't open
  // by itself, as its parent "root" is in "w"; the parent of "sent" is elsewhere.
  expect([...visibility.activeAgentIds]).toEqual(["root", "child", "sent"]);
  expect([...visibility.autoOpenAgentIds]).toEqual(["root", "sent"]);
  // Other changes in an agent give the very same object.
  expect(select(session(...agents.map(([id, { ...fields }]) => agent(id, { ...fields, title: "New" }))))).toBe(
    visibility,
  );
});
