/*
 * Checks how answers of the shell become results. A stubbed global `desktop` gives one fixed
 * answer to every command, and the real functions are then called on it. The stub is taken away
 * after each test.
 */
import { afterEach, expect, test, vi } from "vitest";
import {
  buildDaemonUpdateDiagnostics,
  checkDesktopAppUpdate,
  getDesktopRuntimeInfo,
  getLocalDaemonVersion,
  runLocalDaemonUpdate,
} from "./desktop-updates";

afterEach(() => vi.unstubAllGlobals());

const shellAnswers = (answer: unknown) => vi.stubGlobal("desktop", { platform: "linux", invoke: async () => answer });

test("takes only what the shell really says for true, and blanks for nothing", async () => {
  shellAnswers({ hasUpdate: "true", readyToInstall: true, latestVersion: "  ", body: " New " });
  expect(await checkDesktopAppUpdate({ releaseChannel: "beta", intent: "manual" })).toEqual({
    hasUpdate: false,
    readyToInstall: true,
    currentVersion: null,
    latestVersion: null,
    body: "New",
    date: null,
    errorMessage: null,
  });
  // Infinity is refused as a number, so the exit code falls back to 1. The single space in stdout
  // is kept, as raw output is not trimmed, and the absent stderr prints as "(empty)".
  shellAnswers({ exitCode: Infinity, stdout: " " });
  const update = await runLocalDaemonUpdate();
  expect(buildDaemonUpdateDiagnostics(update)).toBe("Exit code: 1\n\nSTDOUT:\n \n\nSTDERR:\n(empty)");
});

test("an answer that is none fails what changes something and empties what only reads", async () => {
  // Null is no object, so the whole schema fails and the fallbacks of its fields don't come into
  // play.
  shellAnswers(null);
  expect(await getDesktopRuntimeInfo()).toEqual({ appVersion: null, runningUnderARM64Translation: false });
  expect(await getLocalDaemonVersion()).toEqual({ version: null, error: "Unexpected response from version check." });
  await expect(runLocalDaemonUpdate()).rejects.toThrow("Unexpected response while updating local daemon.");
});
