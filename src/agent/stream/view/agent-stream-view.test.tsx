import { render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { FakeApp } from "../../../../tests/fakes/app";
import { TURN_LIVENESS_IDLE, resolveTurnPresentation } from "@/session/timeline/turn-liveness";
import { AgentStreamView } from "./agent-stream-view";

vi.mock("@/host-runtime/use-host-runtime", () => ({
  useHostRuntimeClient: () => null,
  useHostRuntimeIsConnected: () => true,
  useHostRuntimeConnectionStatus: () => "online",
}));

test("a conversation without a word says so, also when something lies over its end", () => {
  render(
    <FakeApp>
      <AgentStreamView
        agentId="a"
        serverId="s"
        context={{ cwd: "/", workspaceId: "w" }}
        streamItems={[]}
        pendingPermissions={new Map()}
        turnPresentation={resolveTurnPresentation(TURN_LIVENESS_IDLE, false)}
        bottomOverlayTailClearance={40}
      />
    </FakeApp>,
  );
  expect(screen.getByRole("status").textContent).toBe("Start chatting with this agent...");
});
