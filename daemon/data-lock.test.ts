import { once } from "node:events";
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { createServer, type AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { lockData } from "./data-lock.ts";

test("a daemon that was killed does not keep out the next one, which has its process number and its port", async () => {
  const home = await mkdtemp(join(tmpdir(), "ruvak-"));
  const address = "127.0.0.1";
  const server = createServer().listen(0, address);
  await once(server, "listening");
  const { port } = server.address() as AddressInfo;
  await writeFile(join(home, "running.json"), JSON.stringify({ pid: process.pid, address, port }));
  await expect(lockData(home, address, port + 1)).rejects.toThrow("at work on the data");
  const unlock = await lockData(home, address, port);
  await unlock();
  server.close();
  await rm(home, { recursive: true });
});
