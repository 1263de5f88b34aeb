/*
 * Checks the order in which an agent's workspace is looked for: the given one, the known one, then
 * the agent's own address.
 */
import { expect, test, vi } from "vitest";
import { resolveNavigateToAgent, type AgentNavigationOperations } from "./agent-navigation";

// In the last row the known id is blank, which counts as no workspace.
test.each([
  ["the workspace that is given", "given", "known", "/given"],
  ["the one that the app knows", null, "known", "/known"],
  ["its own address, which finds out more", undefined, " ", "/h/host/agent/a"],
])("an agent is shown in %s", (_, workspaceId, agentWorkspaceId, address) => {
  const operations = {
    readAgentNavTarget: () => ({ agentWorkspaceId }),
    // Echoes the id, so the returned address tells which workspace was chosen.
    navigateToWorkspace: (input: { workspaceId: string }) => `/${input.workspaceId}`,
    navigateToHostAgent: vi.fn<(route: string) => void>(),
  } as unknown as AgentNavigationOperations;
  expect(resolveNavigateToAgent({ serverId: "host", agentId: "a", workspaceId }, operations)).toBe(address);
  expect(operations.navigateToHostAgent).toHaveBeenCalledTimes(address.startsWith("/h/") ? 1 : 0);
});
