/*
 * Asks the desktop shell about its daemon, logs, updater and sandbox at the same time and turns
 * the answers into sections of text. Every answer is settled by itself, so a refused one becomes
 * an error section while the others are still printed. The order of the sections is fixed and
 * doesn't depend on which answer comes first.
 */
import {
  getDesktopAppLogs,
  getDesktopDaemonLogs,
  getDesktopDaemonStatus,
  getDesktopSandboxDiagnostics,
  getDesktopUpdaterDiagnostics,
  type DesktopDaemonStatus,
  type DesktopLogs,
  type DesktopUpdaterDiagnostics,
} from "@/host-runtime/desktop-daemon/desktop-daemon-commands";
import {
  formatDiagnosticSection,
  formatFailedSection,
  formatTextSection,
  type DiagnosticCollection,
} from "./diagnostic-section";

const NO_LOG = "No log lines found";

const desktopShell = {
  getStatus: getDesktopDaemonStatus,
  getDaemonLogs: getDesktopDaemonLogs,
  getAppLogs: getDesktopAppLogs,
  getUpdaterDiagnostics: getDesktopUpdaterDiagnostics,
  getSandboxDiagnostics: getDesktopSandboxDiagnostics,
};
export type DesktopDiagnosticsBridge = typeof desktopShell;

/**
 * Gives a list in both cases, since one answer can make several sections, whereas a refused one
 * makes a single section under the given title.
 */
function answered<Value>(answer: PromiseSettledResult<Value>, title: string, format: (value: Value) => string[]) {
  return answer.status === "fulfilled" ? format(answer.value) : [formatFailedSection(title, answer.reason)];
}

/** What the desktop shell knows of itself and its daemon. Each question may fail by itself. */
export async function collectDesktopDiagnosticSections(
  bridge: DesktopDiagnosticsBridge = desktopShell,
): Promise<DiagnosticCollection> {
  // Status and daemon log count as one answer: if either is refused, a single "Desktop" error
  // replaces both of their sections.
  const [daemon, appLogs, updater, sandbox] = await Promise.allSettled([
    Promise.all([bridge.getStatus(), bridge.getDaemonLogs()]),
    bridge.getAppLogs(),
    bridge.getUpdaterDiagnostics(),
    bridge.getSandboxDiagnostics(),
  ]);
  // The path is printed in the daemon's section, although it comes with the app's log. A refused
  // answer and an empty path both end as "unavailable" there.
  const appLogPath = appLogs.status === "fulfilled" ? appLogs.value.logPath : "";
  const sections = [
    ...answered(daemon, "Desktop", ([status, logs]) => [
      formatDaemonSection(status, logs.logPath, appLogPath),
      formatTextSection("Desktop daemon log tail", logs.contents, NO_LOG),
    ]),
    ...answered(sandbox, "Chromium sandbox", ({ enabled, reason }) => [
      formatDiagnosticSection("Chromium sandbox", [
        { label: "State", value: enabled ? "Enabled" : "Disabled" },
        { label: "Reason", value: reason },
      ]),
    ]),
    ...answered(appLogs, "Desktop app log tail", ({ contents }: DesktopLogs) => [
      formatTextSection("Desktop app log tail", contents, NO_LOG),
    ]),
    ...answered(updater, "Desktop updater", formatUpdaterSections),
  ];
  // One refused answer marks the whole step as failed, even though the other sections are in the
  // report. An error that the updater reports inside its answer doesn't count.
  const isWhole = [daemon, appLogs, updater, sandbox].every(({ status }) => status === "fulfilled");
  return { sections, status: isWhole ? "done" : "failed" };
}

/**
 * Home and paths may be empty strings, which "||" replaces as well; "??" replaces only null or
 * undefined.
 */
function formatDaemonSection(status: DesktopDaemonStatus, logPath: string, appLogPath: string): string {
  return formatDiagnosticSection("Desktop", [
    { label: "Daemon status", value: status.status },
    { label: "Desktop managed", value: String(status.desktopManaged) },
    { label: "Daemon PID", value: status.pid?.toString() ?? "none" },
    { label: "Daemon version", value: status.version ?? "unknown" },
    { label: "Daemon home", value: status.home || "unknown" },
    { label: "Log path", value: logPath || "unknown" },
    { label: "App log path", value: appLogPath || "unavailable" },
    { label: "Error", value: status.error ?? "none" },
  ]);
}

function formatUpdaterSections(updater: DesktopUpdaterDiagnostics): string[] {
  const { platform, currentVersion, targetVersion, targetVersionError, shipItDirectory } = updater;
  const summary = formatDiagnosticSection("Desktop updater", [
    { label: "Platform", value: platform },
    { label: "Current version", value: currentVersion },
    { label: "Target version", value: targetVersion ?? "unknown" },
    { label: "ShipIt directory", value: shipItDirectory ?? "not applicable" },
    ...(targetVersionError ? [{ label: "Target version error", value: targetVersionError }] : []),
  ]);
  // Only macOS, which calls itself "darwin", gets the three ShipIt files; elsewhere the summary is
  // all.
  if (platform !== "darwin") return [summary];
  return [
    summary,
    formatUpdaterFile("ShipItState.plist", updater.state),
    formatUpdaterFile("ShipIt stdout log tail", updater.stdout),
    formatUpdaterFile("ShipIt stderr log tail", updater.stderr),
  ];
}

/**
 * The heading lines with path and time serve as the title of the text section, so the contents
 * follow below them at the same indent.
 */
function formatUpdaterFile(title: string, file: DesktopUpdaterDiagnostics["state"]): string {
  if (!file) return formatDiagnosticSection(title, [{ label: "Status", value: "unavailable" }]);
  const head = formatDiagnosticSection(title, [
    { label: "Path", value: file.path || "unknown" },
    { label: "Modified", value: file.modifiedAt ?? "unknown" },
  ]);
  // Comes before the check for existence, so that a file with an error isn't reported as not
  // found.
  if (file.error) return `${head}\n  Error: ${file.error}`;
  if (!file.exists) return `${head}\n  File not found`;
  return formatTextSection(head, file.contents, "No contents found");
}
