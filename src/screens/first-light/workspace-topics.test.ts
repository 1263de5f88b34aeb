/*
 * Checks which agent's title becomes the topic when several share a workspace.
 */
import { expect, test } from "vitest";
import type { AgentSnapshot } from "@/session/agent-snapshot";
import { getWorkspaceTopics } from "./workspace-topics";

const agent = (title: string, createdAt: number, more: object) =>
  [title, { title, workspaceId: "w", createdAt: new Date(createdAt), pendingPermissions: [], ...more }] as const;

test("a workspace's topic is that of the agent that gives it its status", () => {
  // "asks" wins although it is the oldest, because its pending permission outranks running and
  // idle. "asked once" has one too and is newer, but is archived.
  const agents = new Map([
    agent("asks", 1, { status: "running", pendingPermissions: [{}] }),
    agent("works", 3, { status: "running" }),
    agent("rests", 4, { status: "idle" }),
    agent("asked once", 5, { status: "running", pendingPermissions: [{}], archivedAt: new Date(6) }),
  ]) as unknown as Map<string, AgentSnapshot>;
  expect(getWorkspaceTopics(agents).get("w")).toBe("asks");
});
