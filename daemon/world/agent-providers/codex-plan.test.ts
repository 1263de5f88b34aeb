/*
 * Runs readCodexPlan against a shell script that plays Codex, and checks the plan it makes of an
 * answer, the cases that give null and the error that is thrown.
 */
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { readCodexPlan } from "./codex-plan.ts";

/** A program that answers the last of what it is asked, and goes on running. */
async function installCodex(answer: string) {
  // The folder becomes the whole PATH, so the script can use only what the shell itself has built
  // in.
  const PATH = await mkdtemp(join(tmpdir(), "ruvak-"));
  onTestFinished(() => rm(PATH, { recursive: true }));
  // The message without an id comes first, and has to be passed over. The answer stands in single
  // quotes, so it must hold none itself.
  const play = `while read -r line; do case $line in *rateLimits*) echo '{"method":"other"}'; echo '${answer}';; esac; done`;
  await writeFile(join(PATH, "codex"), `#!/bin/sh\n${play}\n`, { mode: 0o755 });
  return { env: { PATH } };
}

const fail = (code: number) => installCodex(JSON.stringify({ id: 2, error: { code, message: "No." } }));

test("tells what Codex says of the plan", async () => {
  // 300 minutes are under a day and become 5 hours; the 10,080 below become 7 days. The reset is
  // in seconds.
  const primary = { usedPercent: 42, windowDurationMins: 300, resetsAt: 1_800_000_000 };
  const secondary = { usedPercent: 84, windowDurationMins: 10_080, resetsAt: null };
  const credits = { hasCredits: true, unlimited: false, balance: "12.5" };
  const rateLimits = { limitId: "codex", primary, secondary, credits, planType: "plus" };
  const program = await installCodex(JSON.stringify({ id: 2, result: { rateLimits } }));
  expect(await readCodexPlan(program)).toEqual({
    planLabel: "Plus",
    windows: [
      { id: "primary", label: "5 hours", usedPct: 42, remainingPct: 58, resetsAt: "2027-01-15T08:00:00.000Z" },
      { id: "secondary", label: "7 days", usedPct: 84, remainingPct: 16, resetsAt: null },
    ],
    balances: [{ id: "credits", label: "Credits", remaining: 12.5, unit: "credits" }],
  });
});

test("is silent where there is no plan, and says what has gone wrong", async () => {
  expect(await readCodexPlan({ env: { PATH: tmpdir() } })).toBeNull();
  // This code counts as having no plan, while the next one is thrown with its message.
  expect(await readCodexPlan(await fail(-32600))).toBeNull();
  await expect(readCodexPlan(await fail(-32603))).rejects.toThrow("No.");
});
