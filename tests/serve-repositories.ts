import { spawn } from "node:child_process";
import { once } from "node:events";
import { connect } from "node:net";
import { onTestFinished, vi } from "vitest";
import { findFreePort } from "./find-free-port.ts";

/** Serves the repositories in a folder to git until the test ends, and gives the address of the folder. */
export async function serveRepositories(folder: string): Promise<string> {
  const port = await findFreePort();
  const args = ["daemon", "--export-all", `--base-path=${folder}`, "--listen=127.0.0.1", `--port=${port}`];
  const server = spawn("git", args, { stdio: "ignore", detached: true });
  onTestFinished(() => void process.kill(-server.pid!));
  await vi.waitFor(() => once(connect(port, "127.0.0.1").unref(), "connect"), 5000);
  return `git://127.0.0.1:${port}`;
}
