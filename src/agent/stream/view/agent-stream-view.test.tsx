import { QueryClient } from "@tanstack/react-query";
import { act, fireEvent, render, screen, within } from "@testing-library/react";
import { expect, onTestFinished, test, vi } from "vitest";
import { FakeApp } from "../../../../tests/fakes/app";
import type { DaemonClient } from "@/client/daemon-client";
import type { AgentCapabilityFlags } from "@/protocol/agent-records";
import type { StreamItem } from "@/session/timeline/stream-item";
import type { PendingPermissionEntry } from "@/session/session-state";
import { sessionStore } from "@/session/session-store";
import { TURN_LIVENESS_IDLE, resolveTurnPresentation } from "@/session/timeline/turn-liveness";
import { appSettingsStore } from "@/ui/settings/app-settings";
import { DEFAULT_CLIENT_SETTINGS } from "@/ui/settings/client-settings";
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
  streamHead?: StreamItem[];
  isWorking?: boolean;
  queryClient?: QueryClient;
  /** The ids of what the agent asks. */
  asked?: string[];
}

const ask = (id: string): [string, PendingPermissionEntry] => {
  const request = { id, provider: "p", name: id, kind: "tool" as const };
  return [id, { key: id, agentId: "a", request }];
};

function draw({ streamItems = [], streamHead, isWorking = false, queryClient, asked = [] }: State) {
  return (
    <FakeApp queryClient={queryClient}>
      <AgentStreamView
        agentId="a"
        serverId="s"
        context={{ cwd: "/", workspaceId: "w", capabilities: {} as AgentCapabilityFlags }}
        streamItems={streamItems}
        streamHead={streamHead}
        pendingPermissions={new Map(asked.map(ask))}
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

test.each<StreamItem>([
  { kind: "assistant_message", id: "1", text: "Done.", timestamp: new Date(), messageId: "m" },
  { kind: "thought", id: "1", text: "Nothing to say.", timestamp: new Date(), status: "ready" },
])("the menu below an answer stays open when the agent is done with it: $kind", async (item) => {
  const streamItems = [item];
  const { rerender } = render(draw({ streamItems, isWorking: true }));
  fireEvent.click(screen.getByTestId("assistant-fork-menu-trigger"));
  const choice = await screen.findByTestId("assistant-fork-menu-new-tab");
  rerender(draw({ streamItems }));
  if (item.kind === "assistant_message") await screen.findByLabelText("Copy turn");
  expect(screen.getByTestId("assistant-fork-menu-new-tab")).toBe(choice);
});

const say = (text: string): StreamItem[] => [{ kind: "assistant_message", id: "1", text, timestamp: new Date(0) }];

test("what is handed in of a text that still grows is drawn with each word", async () => {
  const state = { streamItems: [], isWorking: true };
  const { rerender } = render(draw({ ...state, streamHead: say("One") }));
  expect(await screen.findByText("One")).toBeTruthy();
  rerender(draw({ ...state, streamHead: say("One, two") }));
  expect(await screen.findByText("One, two")).toBeTruthy();
});

function resize(width: number) {
  vi.spyOn(document.documentElement, "clientWidth", "get").mockReturnValue(width);
  fireEvent(window, new Event("resize"));
}

test("what is unfolded in a wide window comes up as no sheet when that becomes narrow", async () => {
  resize(1024);
  const detail = { type: "shell", command: "ls" } as const;
  const data = { provider: "p", callId: "1", name: "x", status: "completed", error: null, detail } as const;
  const streamItems: StreamItem[] = [
    { kind: "tool_call", id: "1", timestamp: new Date(0), payload: { source: "agent", data } },
  ];
  const queryClient = new QueryClient();
  const settings = { ...DEFAULT_CLIENT_SETTINGS, toolCallDetailLevel: "overview" as const };
  queryClient.setQueryData(appSettingsStore.query.queryKey, settings);
  render(draw({ streamItems, queryClient }));
  const group = within(screen.getByTestId("tool-call-group")).getByRole("button");
  fireEvent.click(group);
  expect(screen.getByText("Shell")).toBeTruthy();
  resize(390);
  expect(screen.queryByText("Shell")).toBeNull();
  fireEvent.click(group);
  expect(await screen.findByText("Shell")).toBeTruthy();
});

const press = async () =>
  act(async () => void fireEvent.click(screen.getAllByRole("button", { name: "Accept" }).at(-1)!));
test.each<[string, { asked?: string[]; afterMs: number; isAnswered?: true }[], answered: string[]]>([
  ["somebody else answers the one", [{ asked: ["b"], afterMs: 499 }], []],
  ["the next comes a little later", [{ afterMs: 400 }, { asked: ["b"], afterMs: 499 }], []],
  ["the next comes when a slow hand is still on its way", [{ afterMs: 900 }, { asked: ["b"], afterMs: 499 }], []],
  ["another joins it", [{ asked: ["a", "b"], afterMs: 499 }], []],
  ["the person has had time to look", [{ asked: ["b"], afterMs: 500 }], ["b"]],
  ["the person has answered the one", [{ asked: ["b"], afterMs: 0 }], ["a", "b"]],
  [
    "the person has answered one since",
    [{ afterMs: 900 }, { asked: ["b"], afterMs: 500, isAnswered: true }, { asked: ["c"], afterMs: 100 }],
    ["b", "c"],
  ],
  [
    "another takes the place of one that has moved up after an answer",
    [
      { asked: ["a", "b"], afterMs: 1000, isAnswered: true },
      { asked: ["a"], afterMs: 300 },
      { asked: ["a", "c"], afterMs: 100 },
    ],
    ["b"],
  ],
])("a press that was meant for one question does not answer the next: %s", async (_, steps, answered) => {
  vi.useFakeTimers({ toFake: ["performance"] });
  onTestFinished(() => void vi.useRealTimers());
  const respond = vi.fn<DaemonClient["respondToPermissionAndWait"]>(async (agentId, requestId, resolution) => ({
    agentId,
    requestId,
    resolution,
  }));
  sessionStore.getState().initializeSession("s", null);
  sessionStore.getState().updateSessionClient("s", { respondToPermissionAndWait: respond } as unknown as DaemonClient);
  const { rerender } = render(draw({ isWorking: true, asked: ["a"] }));
  vi.advanceTimersByTime(1000);
  if (answered.includes("a")) await press();
  for (const { asked, afterMs, isAnswered } of steps) {
    rerender(draw({ isWorking: true, asked }));
    vi.advanceTimersByTime(afterMs);
    if (isAnswered) await press();
  }
  await press();
  expect(respond.mock.calls.map(([, id]) => id)).toEqual(answered);
});
