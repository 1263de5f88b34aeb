/*
 * Takes one TerminalPlugins through on, off and on again in a temporary home, where small shell
 * scripts play both agents and npm. The exit code of npm decides whether OpenCode's file may be
 * placed, while Pi's has no such condition. After each switch the agents' plugin folders are
 * listed.
 */
import { mkdir, mkdtemp, readdir, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { DaemonConfig } from "../daemon-config.ts";
import { TerminalPlugins } from "./terminal-plugins.ts";

test("agents that can't tell how they are get a plugin each while that is wanted, if it does them no harm", async () => {
  const home = await mkdtemp(join(tmpdir(), "ruvak-"));
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  onTestFinished(async () => {
    vi.unstubAllEnvs();
    warn.mockRestore();
    await rm(home, { recursive: true });
  });
  const programs = join(home, "bin");
  const install = (name: string, script: string) =>
    writeFile(join(programs, name), `#!/bin/sh\n${script}\n`, { mode: 0o755 });
  await mkdir(programs);
  await Promise.all([install("opencode", ""), install("pi", ""), install("npm", "exit 1")]);
  // Unset, so that folders named on a developer's machine can't draw the files away from the
  // temporary home.
  for (const name of ["XDG_CONFIG_HOME", "OPENCODE_CONFIG_DIR", "PI_CODING_AGENT_DIR"]) vi.stubEnv(name, undefined);
  vi.stubEnv("HOME", home);
  vi.stubEnv("PATH", `${programs}${delimiter}${process.env["PATH"]}`);

  const config = await DaemonConfig.open(home);
  const plugins = new TerminalPlugins(config);
  const findPlugins = async (enableTerminalAgentHooks: boolean) => {
    await config.apply({ enableTerminalAgentHooks });
    // `settled` queues behind the placing that `apply` has set off, so the folders are read only
    // after it.
    await plugins.settled;
    const folders = [".config/opencode/plugins", ".pi/agent/extensions"];
    // A folder that was never made counts as empty.
    return Promise.all(folders.map((folder) => readdir(join(home, folder)).catch(() => [])));
  };
  // Without a network OpenCode would wait for a package at each start.
  expect(await findPlugins(true)).toEqual([[], ["ruvak-terminal.ts"]]);
  expect(warn).toHaveBeenCalledWith(expect.stringContaining("opencode won't say how it is"));
  expect(["opencode", "pi"].map((id) => plugins.explainSilence(id).length)).toEqual([2, 0]);
  // Without this step the next `true` would place nothing, as an unchanged setting is ignored.
  expect(await findPlugins(false)).toEqual([[], []]);
  await install("npm", "");
  expect(await findPlugins(true)).toEqual([["ruvak-terminal.js"], ["ruvak-terminal.ts"]]);
  expect(plugins.explainSilence("opencode")).toEqual([]);
});
