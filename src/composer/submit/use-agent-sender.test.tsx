import { renderHook } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import type { DaemonClient } from "@/client/daemon-client";
import { HostAwayError } from "@/client/errors";
import { createHostRuntimeSnapshot, type HostRuntimeSnapshot } from "@/host-runtime/connection/host-runtime-snapshot";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { sessionStore } from "@/session/session-store";
import { FakeApp } from "../../../tests/fakes/app";
import { useAgentSender } from "./use-agent-sender";

const store = getHostRuntimeStore();
let snapshot: HostRuntimeSnapshot;
let tell = () => {};
vi.spyOn(store, "getSnapshot").mockImplementation(() => snapshot);
vi.spyOn(store, "subscribe").mockImplementation((_, listener) => {
  tell = listener;
  return () => {};
});
const change = (changes: Partial<HostRuntimeSnapshot>) => {
  snapshot = { ...snapshot, ...changes };
  tell();
};

beforeEach(() => {
  snapshot = createHostRuntimeSnapshot("s");
  sessionStore.getState().initializeSession("s", null);
});

const submissions = () => sessionStore.getState().sessions.get("s")?.messageSubmissions.get("a") ?? [];

test("what is sent right after the start waits until the host is found, and comes back when it is not", async () => {
  const takeBack = vi.fn<() => void>();
  const { result } = renderHook(() => useAgentSender({ serverId: "s", agentId: "a" }), { wrapper: FakeApp });
  const send = (text: string) => result.current({ text, attachments: [], takeBack });

  const early = send("Early");
  await vi.waitFor(() => expect(submissions()).toMatchObject([{ status: "sending" }]));
  const sendAgentMessage = vi.fn<DaemonClient["sendAgentMessage"]>().mockResolvedValue(undefined);
  change({ connectionStatus: "online", client: { sendAgentMessage } as unknown as DaemonClient });
  await early;
  expect(sendAgentMessage).toHaveBeenCalledExactlyOnceWith("a", "Early", expect.anything());

  change(createHostRuntimeSnapshot("s"));
  const lost = send("Lost").catch((error: unknown) => error);
  await vi.waitFor(() => expect(submissions()).toHaveLength(2));
  change({ connectionStatus: "offline" });
  expect(await lost).toBeInstanceOf(HostAwayError);
  expect(takeBack).toHaveBeenCalledOnce();
});
