import { once } from "node:events";
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { request } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { WebSocket } from "ws";
import { findFreePort } from "../tests/find-free-port.ts";
import { prepareLocalDaemon } from "../tests/local-daemon.ts";
import { startDaemon } from "./daemon.ts";
import { isRefusal } from "./start-refusal.ts";

const local = prepareLocalDaemon({
  allProviders: false,
  password: "secret",
  address: "0.0.0.0",
  agent: `${process.execPath} none.js`,
  folder: import.meta.dirname,
});

/** Where the daemon's own page leads. */
const readLocation = (headers: Record<string, string> = {}, localAddress = "127.0.0.1") =>
  new Promise<string | undefined>((resolve, reject) => {
    const options = { host: "127.0.0.1", port: local.daemon.port, headers, localAddress };
    request(options, (response) => resolve(response.resume().headers.location))
      .on("error", reject)
      .end();
  });

// Others have no second address of their own by itself.
test.runIf(process.platform === "linux")(
  "with a password, only this machine's own requests are told the daemon's id",
  async () => {
    await writeFile(join(local.home, "index.html"), "<head></head>");
    const { serverId } = local.daemon.host.identity;
    expect(await readLocation()).toContain(serverId);
    expect(await readLocation({ "x-forwarded-for": "192.0.2.1" })).toBeUndefined();
    // As from another machine: the two ends of the line have different addresses.
    expect(await readLocation({}, "127.0.0.2")).toBeUndefined();
  },
);

test("a page that comes while the daemon is starting arrives when its socket is taken", async () => {
  const home = await mkdtemp(join(tmpdir(), "ruvak-"));
  await writeFile(join(home, "index.html"), "<head></head>");
  const port = await findFreePort();
  const starting = startDaemon({ port, dist: home, home });
  await vi.waitFor(() => fetch(`http://127.0.0.1:${port}/`), { interval: 1 });
  const socket = new WebSocket(`ws://127.0.0.1:${port}/ws`);
  await expect(once(socket, "open")).resolves.toEqual([]);
  socket.close();
  await (await starting).close();
  await rm(home, { recursive: true });
});

test.each([
  ["an address that nobody knows", { address: "no-host.invalid", password: "secret" }],
  ["a folder for its data that can't be made", { home: import.meta.filename }],
])("no other version has to take over where the daemon was given %s", async (_, wrong) => {
  const starting = startDaemon({ port: 0, dist: local.home, home: local.home, ...wrong });
  await expect(starting).rejects.toSatisfy(isRefusal);
});
