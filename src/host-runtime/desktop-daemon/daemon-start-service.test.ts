/*
 * Covers how a started daemon is saved among the hosts, and what the start service reports
 * meanwhile. The tests share one store stub, whose only saved host is "saved". Deferred promises
 * hold a request open, so that its running state and last error can be read in between.
 */
import { expect, test, vi } from "vitest";
import { createDeferred } from "@/base/deferred";
import { DaemonStartService, upsertDesktopDaemonConnection, type SavedHosts } from "./daemon-start-service";
import type { DesktopDaemonStatus } from "./desktop-daemon-commands";

const store = {
  getHosts: () => [{ serverId: "saved" }],
  upsertConnectionFromListen: vi.fn<SavedHosts["upsertConnectionFromListen"]>(async () => {}),
};
/**
 * The spaces show that id and address are trimmed before they are compared or saved.
 */
const status = { serverId: " new ", listen: " 127.0.0.1:1 ", hostname: "box" } as DesktopDaemonStatus;

// The saved host passes without an address because the lookup by id comes before the address is
// read.
test.each([
  [{ serverId: " " }, { ok: false, error: "Desktop daemon did not return a server id." }],
  [{ serverId: "saved", listen: null }, { ok: true }],
  [{ listen: " " }, { ok: false, error: "Desktop daemon did not return a listen address." }],
  [{ listen: "nowhere" }, { ok: false, error: "Desktop daemon returned an unsupported listen address: nowhere" }],
])("a daemon with %j changes no saved host", async (fields, result) => {
  expect(await upsertDesktopDaemonConnection(store, { ...status, ...fields })).toEqual(result);
  // The stub is shared and nothing here clears its calls, so these cases must run before a test
  // that saves a host.
  expect(store.upsertConnectionFromListen).not.toHaveBeenCalled();
});

test("runs from the request on, and its failure stays until the next one begins", async () => {
  const decision = createDeferred<boolean>();
  const startDesktopDaemon = vi.fn<() => Promise<DesktopDaemonStatus>>(async () => status);
  const service = new DaemonStartService({ store, startDesktopDaemon });
  const seen: unknown[] = [];
  service.subscribe(() => seen.push([service.isRunning(), service.getLastError()]));

  const undecided = service.startIfEnabled({ shouldStart: () => decision.promise });
  // The service already counts as running here, as the request was counted before its decision was
  // awaited.
  decision.reject("no settings");
  await undecided;
  const failure = "Failed to evaluate desktop daemon settings: no settings";
  expect(await service.startIfEnabled({ shouldStart: false })).toEqual({ ok: true });
  expect(startDesktopDaemon).not.toHaveBeenCalled();

  expect(await service.start()).toEqual({ ok: true });
  expect(store.upsertConnectionFromListen).toHaveBeenCalledWith({
    listenAddress: "127.0.0.1:1",
    serverId: "new",
    hostname: "box",
  });
  const run = [true, null];
  const idle = [false, null];
  // Each of the three requests notifies twice, at its start and its end, even the one that decides
  // not to start. The failure shows until the second request clears it.
  expect(seen).toEqual([run, [false, failure], run, idle, run, idle]);
});

test("an earlier request's failure outlives a later one's success", async () => {
  const first = createDeferred<DesktopDaemonStatus>();
  const second = createDeferred<DesktopDaemonStatus>();
  const answers = [first, second];
  const service = new DaemonStartService({ store, startDesktopDaemon: () => answers.shift()!.promise });
  // Each call takes its answer from the list before it returns, so the first request gets the
  // first deferred.
  const requests = [service.start(), service.start()];
  first.reject(new Error("port in use"));
  await requests[0];
  // One of two requests has ended, which leaves the count at 1.
  expect([service.isRunning(), service.getLastError()]).toEqual([true, "port in use"]);
  second.resolve(status);
  await requests[1];
  // Only the beginning of a request clears the error, and both had begun before the first one
  // failed.
  expect([service.isRunning(), service.getLastError()]).toEqual([false, "port in use"]);
});
