/*
 * Checks when the pipeline hook stops asking, with a fake clock and a client whose answers go from
 * running to success. The hook is first told that the pipeline is live, then that it is over while
 * its last answer still says running. One more request has to follow, and none after that.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, renderHook } from "@testing-library/react";
import type { ReactNode } from "react";
import { afterEach, expect, test, vi } from "vitest";
import type { DaemonClient } from "@/client/daemon-client";
import { sessionStore } from "@/session/session-store";
import { useGitLabPipeline } from "./use-gitlab-pipeline";

vi.mock("@/host-runtime/use-host-runtime", () => ({ useHostRuntimeIsConnected: () => true }));
afterEach(() => vi.useRealTimers());

/**
 * Moves the clock inside act and lets pending promises settle, so the hook has rendered its new
 * data when this returns.
 */
const wait = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

test("the jobs are looked at until they are over, also when the merge request has told of the end before", async () => {
  vi.useFakeTimers();
  // The one-time answer is used first although it is set last; each later call gets success.
  const look = vi
    .fn<() => Promise<object>>()
    .mockResolvedValue({ success: true, details: { pipeline: { status: "success", stages: [] } } })
    .mockResolvedValueOnce({ success: true, details: { pipeline: { status: "running", stages: [] } } });
  const client = { checkoutForgeGetCheckDetails: look } as Partial<DaemonClient> as DaemonClient;
  sessionStore.getState().initializeSession("s", client);
  const queryClient = new QueryClient();
  const asked = { serverId: "s", cwd: "/w", pipelineId: 7, changeRequestNumber: 1, enabled: true };
  const { rerender, result } = renderHook(({ live }) => useGitLabPipeline({ ...asked, live }), {
    initialProps: { live: true },
    wrapper: ({ children }: { children: ReactNode }) => (
      <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>
    ),
  });
  await wait(1);
  expect(result.current.data?.status).toBe("running");
  rerender({ live: false });
  await wait(15_000);
  expect(result.current.data?.status).toBe("success");
  await wait(60_000);
  // One request on mount and one after 15 seconds. The further 60 seconds would have had room for
  // four more.
  expect(look).toHaveBeenCalledTimes(2);
});
