/*
 * Drives the desktop updater through a fake port whose answers the tests settle by hand, in the
 * order they choose. That makes overlapping checks, quiet failures and a check during an install
 * repeatable. Results are read from the snapshot and from what the calls return; the last test
 * covers the status text alone.
 */
import { expect, test, vi } from "vitest";
import { createDeferred, type Deferred } from "@/base/deferred";
import type { DesktopAppUpdateCheck, DesktopAppUpdateInstall } from "@/device/desktop-updates";
import { i18n } from "@/i18n/i18n";
import type { DesktopIpcErrorReport } from "@/ui/settings/desktop-ipc-errors";
import { createDesktopAppUpdater } from "./desktop-app-updater";
import { formatStatusText } from "./format-status-text";

const none: DesktopAppUpdateCheck = {
  hasUpdate: false,
  readyToInstall: false,
  currentVersion: "1.0.0",
  latestVersion: null,
  body: null,
  date: null,
  errorMessage: null,
};
const pending = { ...none, hasUpdate: true, latestVersion: "1.4.0" };
const ready = { ...pending, readyToInstall: true };

function setUp() {
  // One entry for each call that reaches the port, in call order, so that a test can answer
  // checks[1] before checks[0].
  const checks: Deferred<DesktopAppUpdateCheck>[] = [];
  const install = createDeferred<DesktopAppUpdateInstall>();
  const reportInstallError = vi.fn<(report: DesktopIpcErrorReport) => void>();
  const updater = createDesktopAppUpdater({
    port: {
      checkDesktopAppUpdate: () => {
        const check = createDeferred<DesktopAppUpdateCheck>();
        checks.push(check);
        return check.promise;
      },
      installDesktopAppUpdate: () => install.promise,
    },
    // A fixed clock, so that a lastCheckedAt of 5 shows that a check was counted.
    now: () => 5,
    reportInstallError,
  });
  const check = (silent: boolean) =>
    updater.checkForUpdates({ releaseChannel: "stable", silent, intent: silent ? "automatic" : "manual" });
  return { ...updater, checks, install, reportInstallError, check };
}

test("a later check's answer stands, however late an earlier one comes", async () => {
  const { check, checks, getSnapshot } = setUp();
  const quiet = check(true);
  expect(getSnapshot().status).toBe("idle");
  const asked = check(false);
  expect(getSnapshot()).toMatchObject({ status: "checking", isChecking: true });
  // No check has been answered yet, so this quiet one can only return null by giving way to the
  // one under way.
  expect(await check(true)).toBeNull();
  checks[1]!.resolve(ready);
  await asked;
  checks[0]!.resolve(none);
  // The overtaken check still hands its own answer to its caller; the snapshot keeps the later
  // one.
  expect(await quiet).toBe(none);
  expect(getSnapshot()).toMatchObject({ status: "available", availableUpdate: ready, lastCheckedAt: 5 });
});

test("a quiet check says nothing of its failure, unless there is an update", async () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  const { check, checks, getSnapshot } = setUp();
  const before = getSnapshot();
  const failures = [check(true), check(true)];
  checks[0]!.reject(new Error("overtaken"));
  // This failure comes as a resolved answer with an errorMessage, not as a rejection. The
  // rejection of the overtaken check above leaves no warning.
  checks[1]!.resolve({ ...none, errorMessage: "offline" });
  await Promise.all(failures);
  // The very same object, so whoever compares snapshots by identity sees no change.
  expect(getSnapshot()).toBe(before);
  expect(warn.mock.calls).toEqual([["[DesktopUpdater] Silent update check failed", "offline"]]);

  const withUpdate = check(true);
  // With hasUpdate set, the failure shows although the check was quiet; lastCheckedAt stays null,
  // unlike after the manual check below.
  checks[2]!.resolve({ ...pending, errorMessage: "disk full" });
  await withUpdate;
  expect(getSnapshot()).toMatchObject({ status: "error", errorMessage: "disk full", lastCheckedAt: null });
  const asked = check(false);
  // A rejection need not be an Error: here the bare string becomes the message.
  checks[3]!.reject("no shell");
  expect(await asked).toBeNull();
  expect(getSnapshot()).toMatchObject({ status: "error", errorMessage: "no shell", lastCheckedAt: 5 });
});

test("an install is under way until it ends, and its failure is reported", async () => {
  const { check, checks, install, installUpdate, getSnapshot, reportInstallError } = setUp();
  // Not awaited, so that the check below runs while the install is still open.
  const installing = installUpdate({ releaseChannel: "stable" });
  const quiet = check(true);
  checks[0]!.resolve(pending);
  await quiet;
  expect(getSnapshot()).toMatchObject({ status: "pending", isInstalling: true });
  install.reject(new Error("no space"));
  expect(await installing).toBeNull();
  expect(getSnapshot()).toMatchObject({ status: "error", errorMessage: "no space", isInstalling: false });
  expect(reportInstallError).toHaveBeenCalledWith(expect.objectContaining({ message: "Couldn't install the update" }));
});

test.each([
  [{ status: "pending" as const, availableUpdate: pending }, "v1.4.0 is being prepared"],
  [{ status: "available" as const, lastCheckedAt: 5 }, "An update is available. Last checked at 5."],
  [{ status: "installed" as const }, "Update installed. Restart the app to use it."],
])("%j reads %s", (fields, text) => {
  // The fields come last and override the nulls. The second row leaves availableUpdate null, so
  // its text names no version.
  const snapshot = { availableUpdate: null, installMessage: null, lastCheckedAt: null, ...fields };
  const formats = {
    formatVersion: (version: string) => `v${version}`,
    formatLastCheckedAt: (ms: number) => `at ${ms}`,
  };
  expect(formatStatusText({ ...snapshot, ...formats, t: i18n.t })).toBe(text);
});
