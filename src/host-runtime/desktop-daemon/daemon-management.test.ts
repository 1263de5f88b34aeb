/*
 * Checks the order of steps when daemon management is switched and when the local host is removed.
 * Each step is a stub that writes its name, and its argument if it has one, into a shared list.
 * The removal cases also make one named step fail, and expect the earlier ones to be undone.
 */
import { expect, test, vi } from "vitest";
import { executeDaemonManagementToggle } from "./daemon-management";
import type { DesktopDaemonStatus } from "./desktop-daemon-commands";
import { removeLocalHost } from "./remove-local-host";

const running = { status: "running", ownedByDesktop: true } as DesktopDaemonStatus;
const attached = { ...running, ownedByDesktop: false };
const stopped = { ...running, status: "stopped" } as const;

/** Notes what is done, and fails at one step. */
function follow(failing?: string) {
  const steps: string[] = [];
  const step =
    <Result>(name: string, result?: Result) =>
    async (argument?: boolean) => {
      const line = argument === undefined ? name : `${name} ${argument}`;
      // Noted before the failure, so a step that throws still appears in the expected list.
      steps.push(line);
      // A step fails each time its line matches: "persist false" fails while "persist true" still
      // passes.
      if (line === failing) throw new Error(line);
      return result as Result;
    };
  return { steps, step };
}

// Stopping needs a daemon that the desktop owns and that is running. An attached or unknown one is
// left alone, and only the setting is written.
test.each([
  [false, stopped, true, "enabled", ["persist true", "start"]],
  [true, running, false, "cancelled", ["confirm"]],
  [true, running, true, "disabled", ["confirm", "persist false", "stop"]],
  [true, attached, true, "disabled", ["confirm", "persist false"]],
  [true, null, true, "disabled", ["confirm", "persist false"]],
])("managed %s, daemon %o, sure %s: %s", async (isManaged, status, isSure, kind, expected) => {
  const { steps, step } = follow();
  const outcome = await executeDaemonManagementToggle(isManaged, status, {
    confirm: step("confirm", isSure),
    persist: step("persist"),
    startDaemon: step("start", running),
    stopDaemon: step("stop", stopped),
  });
  expect([outcome.kind, steps]).toEqual([kind, expected]);
});

// Undoing puts back the earlier setting, so a host that was not managed gets "persist false" a
// second time. The daemon is started again only where its stop had succeeded; when the stop itself
// fails, only the setting returns.
test.each([
  ["persist false", true, running, ["persist false"]],
  ["remove", false, attached, ["persist false", "remove", "persist false"]],
  ["remove", true, running, ["persist false", "stop", "remove", "persist true", "start"]],
  ["stop", true, running, ["persist false", "stop", "persist true"]],
])("a removal that fails at %j is taken back", async (failing, wasManaged, status, expected) => {
  const { steps, step } = follow(failing);
  const error = vi.spyOn(console, "error").mockImplementation(() => {});
  const removing = removeLocalHost({
    wasManaged,
    status,
    persist: step("persist"),
    startDaemon: step("start"),
    stopDaemon: step("stop"),
    removeHost: step("remove"),
  });
  await expect(removing).rejects.toThrow(failing);
  expect(steps).toEqual(expected);
  error.mockRestore();
});
