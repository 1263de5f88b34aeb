/*
 * Takes one HostRuntimeController through a start, a takeover, a lost connection and a changed
 * password. Each stage opens or closes a port or changes the daemon's password, then compares the
 * status, the active connection and the last probe of the fast one. The stages build on the state
 * left by the one before, so their order matters.
 */
import { connect, createServer, type AddressInfo, type Socket } from "node:net";
import { afterAll, expect, test, vi } from "vitest";
import { prepareLocalDaemon } from "../../../tests/local-daemon";
import { createDefaultDeps } from "../clients/host-runtime-deps";
import { createHostConnection } from "../hosts/host-connection";
import { upsertHostConnectionInProfiles } from "../hosts/merge-host-connection";
import { HostRuntimeController } from "./host-runtime-controller";

// A daemon that is reached through two ports, over real sockets. Only the waiting between the probes is left out.

vi.mock("@/device/key-value-store", async () => {
  // Vitest lifts this mock above the imports, so the factory has to import its helper by itself.
  const { createMemoryStore } = await import("../../../tests/fakes/memory-store");
  return { keyValueStore: createMemoryStore() };
});
vi.mock("expo-constants", () => ({ default: {} }));

const local = prepareLocalDaemon();
const ports: { close(): void }[] = [];
afterAll(() => ports.forEach((port) => port.close()));

/** Another port of the daemon, as far away as `delayMs` each way. Closed until it is opened. */
async function createPort(delayMs: number) {
  const sockets = new Set<Socket>();
  const server = createServer((near) => {
    const far = connect(local.daemon.port, "127.0.0.1");
    for (const [from, to] of [
      [near, far],
      [far, near],
    ] as const) {
      sockets.add(from);
      from.on("data", (data) => setTimeout(() => to.write(data), delayMs));
      // Without a listener, a socket error would be thrown and end the run; the "close" that
      // follows does the cleaning up.
      from.on("error", () => {});
      from.on("close", () => to.destroy());
    }
  });
  const listen = (port: number) => new Promise<void>((resolve) => server.listen(port, "127.0.0.1", resolve));
  const close = () => {
    // This only stops new connections; those already open last until their sockets are destroyed.
    server.close();
    for (const socket of sockets) socket.destroy();
  };
  // Port 0 lets the system choose a free one. The number is kept, so `open` later listens where
  // the connection's endpoint points.
  await listen(0);
  const { port } = server.address() as AddressInfo;
  const way = {
    open: () => listen(port),
    close,
    connection: createHostConnection({ type: "directTcp", endpoint: `127.0.0.1:${port}` }),
  };
  ports.push(way);
  return way;
}

test("the first answer goes live, a faster one takes over, a dead one is replaced, a refused one is left alone", async () => {
  let skippedMs = 0;
  const now = performance.now.bind(performance);
  // Moves only the clock that ProbeSchedule reads. Timers still run in real time, so the delay of
  // the ports stays real.
  vi.spyOn(performance, "now").mockImplementation(() => now() + skippedMs);

  const slow = await createPort(50);
  const fast = await createPort(0);
  fast.close();
  const { serverId } = local.daemon.host.identity;
  const once = upsertHostConnectionInProfiles({ profiles: [], serverId, connection: slow.connection });
  const [host] = upsertHostConnectionInProfiles({ profiles: once, serverId, connection: fast.connection });
  const controller = new HostRuntimeController(host!, createDefaultDeps());
  const shown = () => {
    const { connectionStatus, activeConnectionId, probeByConnectionId } = controller.getSnapshot();
    return [connectionStatus, activeConnectionId, probeByConnectionId.get(fast.connection.id)?.status];
  };
  const probeAfter = async (seconds: number) => {
    skippedMs += seconds * 1000;
    await controller.runProbeCycleNow();
  };

  await controller.start({ autoProbe: false });
  expect(shown()).toEqual(["online", slow.connection.id, "unavailable"]);

  await fast.open();
  let answered = 0;
  const ask = async () => {
    await controller.getClient()!.fetchAgents();
    answered += 1;
  };
  // Keeps requests under way during the takeover. If one failed, awaiting `asking` would fail the
  // test.
  const askAgain = async (): Promise<void> => {
    await Promise.all([ask(), ask()]);
    if (shown()[1] !== fast.connection.id) return askAgain();
  };
  const asking = askAgain();
  // While online, the active connection is due after 10 s and others after 120 s: the first step
  // makes both due, the second only the slow one.
  for (const seconds of [120, 10]) await probeAfter(seconds);
  expect(shown()).toEqual(["online", slow.connection.id, "available"]);
  // Three in a row are enough, but a busy machine can make any measurement look slow.
  const changeOver = async (): Promise<void> => {
    await probeAfter(120);
    if (shown()[1] === slow.connection.id) return changeOver();
  };
  await changeOver();
  expect(shown()).toEqual(["online", fast.connection.id, "available"]);
  await asking;
  expect(answered).toBeGreaterThan(4);

  // Subscribed before the port closes, so that the change cannot be missed.
  const lost = new Promise<void>((resolve) => controller.subscribe(() => shown()[0] !== "online" && resolve()));
  fast.close();
  await lost;
  await probeAfter(2);
  expect(shown()).toEqual(["online", slow.connection.id, "unavailable"]);

  await fast.open();
  // The slow connection is already open and goes on answering, while a new attempt through the
  // fast port still brings the old password.
  local.daemon.host.password = "new";
  await probeAfter(120);
  expect(shown()).toEqual(["online", slow.connection.id, "unavailable"]);
  await ask();
  await controller.updateHost({ ...host!, password: "new" });
  expect(shown()).toEqual(["online", slow.connection.id, "available"]);
  await controller.stop();
});
