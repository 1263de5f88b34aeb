/*
 * Tests the report from three sides: the full text against a local daemon, the desktop sections
 * against a made-up shell, and the store's behaviour when runs overlap. The first test collects
 * twice with the same snapshot, before and after its client is closed. The last one decides by
 * hand when each run gets its answer.
 */
import { expect, test, vi } from "vitest";
import { createHostRuntimeSnapshot } from "@/host-runtime/connection/host-runtime-snapshot";
import { createHostConnection } from "@/host-runtime/hosts/host-connection";
import { normalizeStoredHostProfile } from "@/host-runtime/hosts/host-profile";
import { prepareLocalDaemon } from "../../../tests/local-daemon.ts";
import { createAppDiagnosticRun } from "./app-diagnostic-run";
import { collectAppDiagnostics } from "./collect-app-diagnostics";
import { collectDesktopDiagnosticSections, type DesktopDiagnosticsBridge } from "./desktop-sections";

const local = prepareLocalDaemon();

const connection = createHostConnection({ type: "directTcp", endpoint: "192.168.7.7:6767" });
const host = normalizeStoredHostProfile({ serverId: "one", label: "Attic", connections: [connection] })!;
const subjects = {
  appVersion: null,
  isDesktopApp: false,
  hosts: [host],
  labels: { client: "App", desktop: "Desktop" },
};

test("the report tells what the app and its hosts know, without their secrets", async () => {
  const client = await local.connect();
  const online = { ...createHostRuntimeSnapshot("one"), connectionStatus: "online" as const, client };
  // The address occurs with its port and without, and both forms have to be redacted.
  const snapshot = { ...online, lastError: "No answer from 192.168.7.7:6767 (lookup 192.168.7.7)" };
  const rows: string[] = [];
  const report = await collectAppDiagnostics({
    ...subjects,
    getSnapshot: () => snapshot,
    onProgress: ({ label, status }) => rows.push(`${label}: ${status}`),
    signal: new AbortController().signal,
  });
  // No row for the desktop appears, although it has a label, because isDesktopApp is false.
  expect(rows).toEqual(["App: running", "App: done", "Attic: running", "Attic: done"]);
  expect(report).toContain("  App version: unknown\n  Platform: web\n");
  expect(report).toContain("  Connection 1: direct TCP, inactive, probe=unknown\n\nServer info\n");
  expect(report).toContain("  Last error: No answer from [redacted] (lookup [redacted])\n");
  expect(report).toMatch(/\n {2}Active RTT: \d+ms\n\nDaemon\n/);
  expect(report).toContain("Started with token=[redacted]");

  // The snapshot still says online, but its client is closed now, so the host's step has to fail
  // while the report is still returned.
  await client.close();
  const failed = await collectAppDiagnostics({
    ...subjects,
    getSnapshot: () => snapshot,
    onProgress: ({ status }) => rows.push(status),
    signal: new AbortController().signal,
  });
  // Both collections write to the same list, so the last entry belongs to the second.
  expect(rows.at(-1)).toBe("failed");
  expect(failed).toMatch(/\n\nHost diagnostics: Attic\n {2}Error: .+$/);
});

const refuse = () => Promise.reject(new Error("No such command"));

test("each answer of the desktop shell may be missing by itself", async () => {
  const shell: DesktopDiagnosticsBridge = {
    getStatus: refuse,
    // This answer succeeds, yet its log is missing from the expected sections, because the refused
    // status takes it along.
    getDaemonLogs: async () => ({ logPath: "/log", contents: "line" }),
    // Split at its line ends, this gives five parts, of which three are empty and dropped.
    getAppLogs: async () => ({ logPath: "", contents: "\none\n\ntwo\n" }),
    getSandboxDiagnostics: async () => ({ enabled: true, reason: "Fine" }),
    getUpdaterDiagnostics: refuse,
  };
  const { sections, status } = await collectDesktopDiagnosticSections(shell);
  expect(status).toBe("failed");
  expect(sections).toEqual([
    "Desktop\n  Error: No such command",
    "Chromium sandbox\n  State: Enabled\n  Reason: Fine",
    "Desktop app log tail\n  one\n  two",
    "Desktop updater\n  Error: No such command",
  ]);
});

test("a run that was overtaken changes nothing more", async () => {
  const answers: ((report: string) => void)[] = [];
  const collect = vi.fn<typeof collectAppDiagnostics>(
    ({ onProgress }) =>
      new Promise((resolve) => {
        // The number is the count of answers so far, so the first run is "run 0" and the second
        // "run 1".
        const id = `run ${answers.length}`;
        answers.push((report) => {
          onProgress({ id, label: id, status: "done" });
          resolve(report);
        });
      }),
  );
  const run = createAppDiagnosticRun(collect);
  // Each start gets as far as its collector before it returns, so both answers are waiting here
  // and the second start has already aborted the first.
  const runs = [1, 2].map(() => run.start({ ...subjects, getSnapshot: () => null }));
  answers[0]!("old");
  await runs[0];
  // The old run's row, its report and its final isRunning: false are all dropped; what is seen
  // belongs to the second run.
  expect(run.store.getState()).toEqual({ isRunning: true, report: null, rows: [] });
  answers[1]!("new");
  await runs[1];
  expect(run.store.getState()).toMatchObject({ isRunning: false, report: "new", rows: [{ id: "run 1" }] });
});
