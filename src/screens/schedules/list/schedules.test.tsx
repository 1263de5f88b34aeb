/*
 * Renders the table of schedules with a host store made from fake options, a faked list and a
 * faked deletion. It first counts how often the table is drawn while hosts are probed again and
 * again, then follows one deletion from the click to the host's refusal. Both halves share one
 * rendered tree, and the counting comes first because the deletion does change the rows.
 */
import { act, fireEvent, render, screen, waitFor } from "@testing-library/react";
import { Profiler } from "react";
import { expect, test, vi } from "vitest";
import { createDeferred } from "@/base/deferred";
import { queryClient } from "@/base/query-client";
import { createHostConnection } from "@/host-runtime/hosts/host-connection";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { FakeApp } from "../../../../tests/fakes/app";
import { createHostStoreOptions } from "../../../../tests/fakes/host-store-options";
import type { AggregatedSchedulesResult } from "./fetch-schedules";
import { SchedulesTable } from "./schedules-table";
import { useScheduleRows } from "./use-schedule-rows";
import { useSchedules } from "./use-schedules";

vi.mock("expo-constants", () => ({ default: {} }));
// Vitest moves this above the imports, so the schedule is built inside and uses nothing from the
// module around it. The rest of the original is kept because `useSchedules` takes
// `schedulesQueryKey` from the same module.
vi.mock("./fetch-schedules", async (importOriginal) => {
  const times = { createdAt: "", updatedAt: "", nextRunAt: null, lastRunAt: null, pausedAt: null, expiresAt: null };
  const schedule = {
    ...times,
    id: "1",
    name: "Look",
    prompt: "P",
    cadence: { type: "every" as const, everyMs: 60_000 },
    target: { type: "new-agent" as const, config: { provider: "a", cwd: "/" } },
    status: "active" as const,
    maxRuns: null,
    serverId: "s",
    serverName: "S",
  };
  return {
    ...(await importOriginal<object>()),
    fetchAggregatedSchedules: async (): Promise<AggregatedSchedulesResult> => ({
      status: "loaded",
      data: [schedule],
      hostErrors: [],
    }),
  };
});

/**
 * Left open until the test resolves it, which gives time to look at the list between click and
 * answer. The mock below reads it only when a deletion is called, and by then it is set.
 */
const answer = createDeferred<{ error: string }>();
vi.mock("@/device/confirm-dialog", () => ({ confirmDialog: async () => true }));
vi.mock("@/session/require-client", () => ({
  requireClient: () => ({ scheduleDelete: () => answer.promise }),
}));

/**
 * Stands before any rendering, since `useSchedules` calls the same function without options.
 */
const store = getHostRuntimeStore(createHostStoreOptions());
const ignore = () => {};
const toast = { show: ignore, copied: ignore, error: vi.fn<(message: string) => void>() };
const drawn = vi.fn<() => void>();

/**
 * Joins the two hooks as the screen does, with the filters fixed to runnable schedules of all
 * hosts. The Profiler reports to `drawn` when the table is drawn.
 */
function Schedules() {
  const { loadState } = useSchedules();
  const rows = useScheduleRows(loadState.status === "loaded" ? loadState.data : [], "runnable", null);
  return (
    <Profiler id="rows" onRender={drawn}>
      <SchedulesTable rows={rows} onEditSchedule={ignore} />
    </Profiler>
  );
}

test("hosts that report nothing new draw no row, and a refused deletion says why and brings its row back", async () => {
  const connection = createHostConnection({ type: "directTcp", endpoint: "s:1" });
  await store.upsertHostConnection({ serverId: "s", connection, label: "S" });
  await store.runProbeCycleNow();
  render(
    <FakeApp queryClient={queryClient} toast={toast}>
      <Schedules />
    </FakeApp>,
  );
  await screen.findByText("Look");
  const reports = vi.fn<() => void>();
  // Counts what the store tells its subscribers. Without this, "nothing was drawn" would also hold
  // if the probes had told nobody anything.
  const stop = store.subscribeAll(reports);
  // Shows that the Profiler does count, before its count is set back to zero.
  expect(drawn).toHaveBeenCalled();
  drawn.mockClear();
  // `act` lets the updates caused by the probes finish, so a late drawing can't slip past the
  // check below.
  await act(async () => {
    for (let count = 0; count < 100; count += 1) await store.runProbeCycleNow();
  });
  stop();
  expect(reports.mock.calls.length).toBeGreaterThanOrEqual(100);
  expect(drawn).not.toHaveBeenCalled();

  fireEvent.click(screen.getByRole("button", { name: "Schedule actions" }));
  fireEvent.click(await screen.findByText("Delete schedule"));
  // The deletion is still unanswered here, so the row is hidden on the strength of the pending
  // change alone.
  await waitFor(() => expect(screen.queryByText("Look")).toBeNull());
  // The refusal arrives as an answer with an error in it, not as a rejected promise.
  answer.resolve({ error: "The disk is full." });
  await waitFor(() => expect(toast.error).toHaveBeenCalledWith("Look: The disk is full."));
  await screen.findByText("Look");
});
