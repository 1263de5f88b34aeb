import { fork } from "node:child_process";
import { once } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { workerFlags } from "../../daemon/worker-keeper.ts";
import type { Row } from "../row.ts";
import { fillHost } from "./fill-host.ts";
import type { OpenedHost } from "./open-host.ts";
import { timeChanges } from "./time-changes.ts";

/** The best of so many: whatever else the machine does only adds to it. */
const rounds = 3;

async function measure(days: number, workspaces: number) {
  const home = await mkdtemp(join(tmpdir(), "ruvak-"));
  const large = await fillHost(home, { days, files: 100_000, workspaces });
  const figures: { start: number; memory: number; changes: number }[] = [];
  for (let round = 0; round < rounds; round += 1) {
    const host = fork(join(import.meta.dirname, "open-host.ts"), [home], { execArgv: workerFlags });
    const [{ port, seconds, megabytes }] = (await once(host, "message")) as [OpenedHost];
    const { first, next } = await timeChanges(port, large);
    figures.push({ start: seconds, memory: megabytes, changes: Math.max(first, next) });
    host.disconnect();
    await once(host, "exit");
  }
  await rm(home, { recursive: true, maxRetries: 10 });
  const least = (name: keyof (typeof figures)[number]) => Math.min(...figures.map((figure) => figure[name]));
  return { start: least("start"), memory: least("memory"), changes: least("changes") };
}

/** What a host costs after a year of heavy use, and beside one that has been there for a month. */
export async function yearOfUse(): Promise<Row[]> {
  const month = await measure(30, 4);
  const year = await measure(365, 40);
  return [
    { name: "a host's start after a year: seconds", figure: year.start, bound: 2 },
    { name: "a host's start after a year: over after a month", figure: year.start / month.start, bound: 12 },
    { name: "a host's memory after a year: in MB", figure: year.memory, bound: 200 },
    { name: "a host's memory after a year: over after a month", figure: year.memory / month.memory, bound: 1.5 },
    { name: "changes of 100,000 files beside 39 worktrees: seconds", figure: year.changes, bound: 2 },
    {
      name: "changes of 100,000 files: beside 39 worktrees over beside 3",
      figure: year.changes / month.changes,
      bound: 2,
    },
  ];
}
