/*
 * Checks how the shell's answers are turned into typed values, and which commands a confirmed stop
 * sends. A stubbed global stands in for the shell and gives the same answer to every command. The
 * confirm dialog always says yes.
 */
import { afterEach, expect, test, vi } from "vitest";
import { confirmAndStopDesktopDaemon } from "./confirm-and-stop-desktop-daemon";
import { getDesktopDaemonStatus, getDesktopUpdaterDiagnostics } from "./desktop-daemon-commands";

vi.mock("@/device/confirm-dialog", () => ({ confirmDialog: () => Promise.resolve(true) }));
afterEach(() => vi.unstubAllGlobals());

function shellAnswers(answer: unknown) {
  const invoke = vi.fn<(command: string, args?: object) => Promise<unknown>>(async () => answer);
  vi.stubGlobal("desktop", { platform: "linux", invoke });
  return invoke;
}

test("reads a daemon's status as far as it goes", async () => {
  // Blank text counts as absent, but " box " keeps its spaces because text is tested and not
  // trimmed. The pid "7" and the flag 1 have the wrong type and take their defaults, while an
  // empty startedAt is still a string and stays.
  shellAnswers({ serverId: "  ", status: "ERROR", hostname: " box ", pid: "7", startedAt: "", desktopManaged: 1 });
  expect(await getDesktopDaemonStatus()).toEqual({
    serverId: "",
    status: "errored",
    listen: null,
    hostname: " box ",
    pid: null,
    home: "",
    version: null,
    desktopManaged: false,
    ownedByDesktop: false,
    startedAt: "",
    error: null,
  });
  // States are looked up in a Map, so a name that plain objects inherit finds nothing and falls
  // back to "stopped".
  shellAnswers({ status: "constructor" });
  expect(await getDesktopDaemonStatus()).toMatchObject({ status: "stopped" });
  shellAnswers(null);
  await expect(getDesktopDaemonStatus()).rejects.toThrow("Unexpected desktop daemon status response.");
});

test("updater files may be null but not missing", async () => {
  shellAnswers({ state: null, stdout: { contents: 1 }, stderr: null });
  expect(await getDesktopUpdaterDiagnostics()).toMatchObject({ platform: "unknown", stdout: { contents: "" } });
  // A missing stdout fails at its own field, so the issue has a path and the message speaks of a
  // file. The bare string below fails at the root, with an empty path.
  shellAnswers({ state: null, stderr: null });
  await expect(getDesktopUpdaterDiagnostics()).rejects.toThrow("updater diagnostic file response.");
  shellAnswers("no");
  await expect(getDesktopUpdaterDiagnostics()).rejects.toThrow("updater diagnostics response.");
});

test("stops only the daemon that the question was about, and none that does not run", async () => {
  const daemon = { pid: 7, startedAt: "2026-01-01" };
  // The same answer serves as the status and as the reply to the stop.
  const invoke = shellAnswers(daemon);
  await confirmAndStopDesktopDaemon();
  expect(invoke).toHaveBeenLastCalledWith("stop_desktop_daemon", { reason: "manual_ipc", ...daemon });

  // A pid of 0 is falsy, so the status is the only command sent.
  const invokeIdle = shellAnswers({ pid: 0, startedAt: "2026-01-01" });
  expect(await confirmAndStopDesktopDaemon()).toMatchObject({ pid: 0 });
  expect(invokeIdle).toHaveBeenCalledOnce();
});
