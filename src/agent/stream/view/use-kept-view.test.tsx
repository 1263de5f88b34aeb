/*
 * Checks that a reading spot outlives the view while the conversation has a tab, and is gone after
 * the tab is closed. This holds for agents and for subagents, which are kept under the name from
 * `nameSubagentView`.
 */
import { renderHook } from "@testing-library/react";
import { expect, test } from "vitest";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { getKeptView, keepReadingSpot, nameSubagentView } from "../kept-view";
import { useKeptView } from "./use-kept-view";

test("the place in a conversation is known for as long as it has a tab", () => {
  const { openTab, closeTab } = getWorkspaceLayoutStore().getState();
  const subagent = { parentAgentId: "a", subagentId: "b" };
  const conversations = [
    { agentId: "a", target: { kind: "agent" as const, agentId: "a" } },
    { agentId: nameSubagentView(subagent), target: { kind: "provider_subagent" as const, ...subagent } },
  ];
  for (const { agentId, target } of conversations) {
    const tabId = openTab({ workspaceKey: "h:w", target, intent: "reveal" })!;
    const spot = { itemId: "row", top: 8 };
    keepReadingSpot(agentId, spot);
    // Unmounting is what matters: the hook looks for a tab only in its cleanup, so closing the tab
    // does not by itself forget the spot.
    const showAndHide = () => renderHook(() => useKeptView(agentId)).unmount();
    showAndHide();
    expect(getKeptView(agentId).spot).toBe(spot);
    closeTab("h:w", tabId);
    showAndHide();
    expect(getKeptView(agentId).spot).toBeNull();
  }
});
