import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { FakeApp } from "../../../../tests/fakes/app";
import type { AgentCapabilityFlags } from "@/protocol/agent-records";
import type { StreamItem } from "@/session/timeline/stream-item";
import { TURN_LIVENESS_IDLE, resolveTurnPresentation } from "@/session/timeline/turn-liveness";
import { AgentStreamView } from "./agent-stream-view";

vi.mock("@/host-runtime/use-host-runtime", () => ({
  useHostRuntimeClient: () => null,
  useHostRuntimeIsConnected: () => true,
  useHostRuntimeConnectionStatus: () => "online",
}));
// The page of these tests reports each animation that ends early.
vi.mock("@/device/reduced-motion", () => ({ usePrefersReducedMotion: () => true }));

interface State {
  streamItems?: StreamItem[];
  isWorking?: boolean;
}

function draw({ streamItems = [], isWorking = false }: State) {
  return (
    <FakeApp>
      <AgentStreamView
        agentId="a"
        serverId="s"
        context={{ cwd: "/", workspaceId: "w", capabilities: {} as AgentCapabilityFlags }}
        streamItems={streamItems}
        pendingPermissions={new Map()}
        turnPresentation={resolveTurnPresentation(TURN_LIVENESS_IDLE, isWorking)}
        bottomOverlayTailClearance={40}
      />
    </FakeApp>
  );
}

test("a conversation without a word says so, also when something lies over its end", () => {
  render(draw({}));
  expect(screen.getByRole("status").textContent).toBe("Start chatting with this agent...");
});

test("the menu below an answer stays open when the agent is done with it", async () => {
  const streamItems: StreamItem[] = [
    { kind: "assistant_message", id: "1", text: "Done.", timestamp: new Date(), messageId: "m" },
  ];
  const { rerender } = render(draw({ streamItems, isWorking: true }));
  fireEvent.click(screen.getByTestId("assistant-fork-menu-trigger"));
  const choice = await screen.findByTestId("assistant-fork-menu-new-tab");
  rerender(draw({ streamItems }));
  await screen.findByLabelText("Copy turn");
  expect(screen.getByTestId("assistant-fork-menu-new-tab")).toBe(choice);
});
