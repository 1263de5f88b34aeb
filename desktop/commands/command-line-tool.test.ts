/*
 * Installs the tool into a home whose name holds a quote, a space and a dollar sign, then runs it
 * to see that the quoting holds.
 */
import { execFile } from "node:child_process";
import { mkdtemp, readdir, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";
import { expect, test } from "vitest";
import { createCommandLineCommands } from "./command-line-tool.ts";

test("the installed tool tells of the daemon, and lies in the shell's folder alone", async () => {
  const home = await mkdtemp(join(tmpdir(), "it's $HOME-"));
  const { get_cli_install_status: getStatus, install_cli: install } = createCommandLineCommands({ port: 1, home });
  // The awaits run in order: status before, installation, status after.
  expect([await getStatus!({}), await install!({}), await getStatus!({})]).toMatchObject(
    [false, true, true].map((installed) => ({ installed })),
  );
  expect(await readdir(home)).toEqual(["bin"]);
  const [tool] = await readdir(join(home, "bin"));
  expect(await getStatus!({})).toHaveProperty("path", join(home, "bin", tool!));
  // A .cmd file needs a shell to run on Windows.
  const { stdout } = await promisify(execFile)(join(home, "bin", tool!), { shell: process.platform === "win32" });
  // No daemon is expected at port 1, hence "stopped".
  expect(JSON.parse(stdout)).toMatchObject({ status: "stopped", home });
  await rm(home, { recursive: true });
});
