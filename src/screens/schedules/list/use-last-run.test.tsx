/*
 * Checks that `useLastRun` has the list of schedules fetched anew exactly once, when a run it has
 * seen running is over. The test changes one shared record between two fetches, and the faked
 * client reports whatever state it has at that moment.
 */
import { QueryClientProvider } from "@tanstack/react-query";
import { renderHook, waitFor } from "@testing-library/react";
import type { ReactNode } from "react";
import { expect, test, vi } from "vitest";
import { queryClient } from "@/base/query-client";
import type { ScheduleRun } from "@/protocol/schedule-records";
import { schedulesQueryBaseKey } from "@/replica/server-data/query-keys";
import type { AggregatedSchedule } from "./fetch-schedules";
import { useLastRun } from "./use-last-run";

const run = { startedAt: "2026-01-01", status: "running" } as ScheduleRun;
vi.mock("@/host-runtime/use-host-runtime", () => ({ useHostRuntimeIsConnected: () => true }));
vi.mock("@/session/require-client", () => ({
  // Gives out a copy each time. The record itself would sit in the cache and change there too, so
  // the hook would no longer find the earlier "running" to compare with.
  requireClient: () => ({ scheduleLogs: async () => ({ runs: [{ ...run }], error: null }) }),
}));
const wrapper = ({ children }: { children: ReactNode }) => (
  <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>
);

test("the list is fetched anew when a run ends, since only then the host tells of the next one", async () => {
  const schedule = { serverId: "s", id: "1", lastRunAt: "2026-01-01" } as AggregatedSchedule;
  const { result } = renderHook(() => useLastRun(schedule), { wrapper });
  await waitFor(() => expect(result.current?.status).toBe("running"));
  // Set only after the first fetch, so the calls counted are those caused by the run's end.
  const invalidate = vi.spyOn(queryClient, "invalidateQueries");
  run.status = "succeeded";
  // Fetches by hand, so the test needn't wait ten seconds for the hook's own interval.
  await queryClient.refetchQueries({ queryKey: ["scheduleLastRun"] });
  await waitFor(() => expect(result.current?.status).toBe("succeeded"));
  expect(invalidate.mock.calls).toEqual([[{ queryKey: schedulesQueryBaseKey }]]);
});
