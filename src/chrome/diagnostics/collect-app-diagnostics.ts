/*
 * Builds the diagnostic report as one text: the app first, then the desktop shell where there is
 * one, then the hosts in their given order. Each part goes through the same step, which announces
 * it, waits for its sections and tells how it ended. The sections share one list, which is joined
 * and redacted at the end.
 */
import { Platform } from "react-native";
import type { HostRuntimeSnapshot } from "@/host-runtime/connection/host-runtime-snapshot";
import type { HostProfile } from "@/host-runtime/hosts/host-profile";
import { redactAppDiagnosticReport } from "@/host-runtime/redact-app-diagnostic-report";
import { collectDesktopDiagnosticSections } from "./desktop-sections";
import { formatDiagnosticSection, type DiagnosticCollection } from "./diagnostic-section";
import { collectHostDiagnosticSections } from "./host-sections";

export interface DiagnosticProgressRow {
  id: string;
  label: string;
  status: "running" | "done" | "failed";
}

export interface AppFacts {
  appVersion: string | null;
  isDesktopApp: boolean;
}

interface HeaderFacts extends AppFacts {
  platform: string;
  hostCount: number;
}

export function formatAppDiagnosticHeader({ appVersion, platform, isDesktopApp, hostCount }: HeaderFacts): string {
  return formatDiagnosticSection("Ruvak app diagnostics", [
    { label: "Collected at", value: new Date().toISOString() },
    { label: "App version", value: appVersion ?? "unknown" },
    { label: "Platform", value: platform },
    { label: "Desktop app", value: String(isDesktopApp) },
    { label: "Saved hosts", value: String(hostCount) },
  ]);
}

/** What the report is about. */
export interface DiagnosticSubjects extends AppFacts {
  hosts: readonly HostProfile[];
  /**
   * Called when a host's turn comes, not at the start, so the report shows the state of that
   * moment.
   */
  getSnapshot: (serverId: string) => HostRuntimeSnapshot | null;
  labels: { client: string; desktop: string };
}

interface Collection extends DiagnosticSubjects {
  onProgress: (row: DiagnosticProgressRow) => void;
  /** Once aborted, nothing more is asked of anyone. */
  signal: AbortSignal;
}

/** Gathers the report, one host after the other. No secret of the hosts is left in it. */
export async function collectAppDiagnostics(collection: Collection): Promise<string> {
  const { appVersion, isDesktopApp, hosts, getSnapshot, labels, onProgress, signal } = collection;
  const sections: string[] = [];
  async function step(id: string, label: string, collect: () => Promise<DiagnosticCollection>) {
    // After an abort the remaining steps fall through, and the promise still resolves with what
    // was gathered; the caller has to discard it.
    if (signal.aborted) return;
    onProgress({ id, label, status: "running" });
    // A collector tells of failure by its status. If it rejects instead, the whole report is
    // rejected and its row never leaves "running".
    const found = await collect();
    sections.push(...found.sections);
    onProgress({ id, label, status: found.status });
  }
  const header = { appVersion, isDesktopApp, platform: Platform.OS, hostCount: hosts.length };
  await step("client", labels.client, async () => ({ sections: [formatAppDiagnosticHeader(header)], status: "done" }));
  if (isDesktopApp) await step("desktop", labels.desktop, () => collectDesktopDiagnosticSections());
  for (const host of hosts) {
    const { serverId, label } = host;
    // oxlint-disable-next-line no-await-in-loop -- a slow host must not spoil the others' times
    await step(`host:${serverId}`, label, () => collectHostDiagnosticSections(host, getSnapshot(serverId)));
  }
  // Redacting comes last and gets all hosts, so it also covers a host's details that turn up in
  // the desktop logs or in another host's section.
  return redactAppDiagnosticReport(sections.join("\n\n"), hosts);
}
