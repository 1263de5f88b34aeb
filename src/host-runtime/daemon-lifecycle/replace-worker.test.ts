/*
 * Runs a restart and an update against scripted worker answers and compares how each ends. The
 * scripted reader is asked once for the worker before the change, then again and again until
 * another pid shows up, an error ends the wait or time runs out. Fake timers let that wait pass at
 * once.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { DaemonConnectionError } from "@/client/errors";
import { restartDaemonFromSettings, updateDaemonFromSettings, type WorkerStatus } from "./replace-worker";

beforeEach(() => {
  vi.useFakeTimers();
  return () => vi.useRealTimers();
});

const lost = new DaemonConnectionError("gone");
const worker = (pid: number, rest: Partial<WorkerStatus> = {}): WorkerStatus => ({
  serverId: "s",
  pid,
  version: "1",
  ...rest,
});

/** Answers one after another; the last one for good. */
function answering(...answers: (WorkerStatus | Error)[]) {
  return vi.fn<() => Promise<WorkerStatus>>(async () => {
    // The last answer is never shifted out, because the number of polls before the deadline is not
    // fixed.
    const next = answers.length > 1 ? answers.shift()! : answers[0]!;
    if (next instanceof Error) throw next;
    return next;
  });
}

async function settle(outcome: Promise<unknown>): Promise<unknown> {
  // Both handlers are attached before the clock moves, so a rejection on the way is never left
  // unhandled. A restart resolves with nothing and so reads as "done".
  const settled = outcome.then(
    (value) => value ?? "done",
    (error: Error) => error.message,
  );
  // Longer than the 600,000 ms that a replacement is waited for, so even a worker that never
  // changes comes to an end.
  await vi.advanceTimersByTimeAsync(700_000);
  return settled;
}

const agreed = async () => {};
const notAgreed = async () => {
  throw lost;
};
const unconfirmed = "Error: Replacement worker could not be confirmed. Check daemon status and logs.";

// A host that is away from the start gives the bare "gone", since the first read is not wrapped.
// Later failures carry the acknowledgement and the "Error: " that String() puts before the cause.
test.each([
  ["a worker with another pid", answering(worker(1), worker(1), lost, worker(2)), agreed, "done"],
  ["one that comes though the line went first", answering(worker(1), lost, worker(2)), notAgreed, "done"],
  ["a host that is away from the start", answering(lost), agreed, "gone"],
  ["none at all", answering(worker(1)), notAgreed, `Restart acknowledged: false. ${unconfirmed}`],
  [
    "another daemon",
    answering(worker(1), worker(2, { serverId: "other" })),
    agreed,
    "Restart acknowledged: true. Error: Daemon identity changed",
  ],
])("a restart ends with %s", async (_name, getStatus, restartServer, outcome) => {
  expect(await settle(restartDaemonFromSettings("s", "", { getStatus, restartServer }))).toBe(outcome);
});

const installed = { success: true, error: null, newVersion: "2" };
test.each([
  [installed, worker(2, { version: "2" }), "2"],
  [{ ...installed, success: false }, worker(2), "Package installation failed"],
  [
    installed,
    worker(2),
    "Package installed; replacement worker version was not confirmed. Error: Expected installed version 2; observed worker 1.",
  ],
])("an update that reports %j, and then %j", async (result, next, outcome) => {
  const getStatus = answering(worker(1), next);
  expect(await settle(updateDaemonFromSettings("s", { getStatus, updateDaemon: async () => result }))).toBe(outcome);
});
