import { z } from "zod";
import { invokeDesktopCommand } from "@/device/desktop-bridge";

/** The shell's answers are read as far as they go: a field that is missing or odd takes its default. */
const text = z.string().regex(/\S/).nullable().catch(null);
const textOrEmpty = text.transform((value) => value ?? "");
const rawText = z.string().catch("");
const flag = z.boolean().catch(false);

const states = new Map<string, "starting" | "running" | "errored">([
  ["starting", "starting"],
  ["running", "running"],
  ["errored", "errored"],
  ["error", "errored"],
]);

const DesktopDaemonStatusSchema = z.object({
  serverId: textOrEmpty,
  status: rawText.transform((status) => states.get(status.toLowerCase()) ?? ("stopped" as const)),
  listen: text,
  hostname: text,
  pid: z.number().nullable().catch(null),
  home: textOrEmpty,
  version: text,
  desktopManaged: flag,
  /** The app has started it itself, and may end it. */
  ownedByDesktop: flag,
  startedAt: z.string().nullable().catch(null),
  error: text,
});
/** The daemon that the desktop shell runs or has found on this machine. */
export type DesktopDaemonStatus = z.infer<typeof DesktopDaemonStatusSchema>;

const DesktopLogsSchema = z.object({ logPath: textOrEmpty, contents: rawText });
export type DesktopLogs = z.infer<typeof DesktopLogsSchema>;

const updaterFile = z
  .object({ path: textOrEmpty, exists: flag, modifiedAt: text, contents: rawText, error: text })
  .nullable();
const DesktopUpdaterDiagnosticsSchema = z.object({
  platform: text.transform((value) => value ?? "unknown"),
  currentVersion: text.transform((value) => value ?? "unknown"),
  targetVersion: text,
  targetVersionError: text,
  shipItDirectory: text,
  state: updaterFile,
  stdout: updaterFile,
  stderr: updaterFile,
});
export type DesktopUpdaterDiagnostics = z.infer<typeof DesktopUpdaterDiagnosticsSchema>;

const DesktopSandboxDiagnosticsSchema = z.object({ enabled: z.boolean(), reason: z.string() });
/** `path`: where the tool lies, from shells that say so. */
const CliInstallStatusSchema = z.object({ installed: flag, path: z.string().optional().catch(undefined) });

interface Answer<Schema extends z.ZodType> {
  schema: Schema;
  /** What an answer is called that cannot be read. */
  name: string;
}

async function ask<Schema extends z.ZodType>(
  command: string,
  { schema, name }: Answer<Schema>,
  args?: Record<string, unknown>,
): Promise<z.infer<Schema>> {
  const { data, error } = schema.safeParse(await invokeDesktopCommand(command, args));
  if (error) throw new Error(`Unexpected ${name} response.`);
  return data;
}

const daemonStatus = { schema: DesktopDaemonStatusSchema, name: "desktop daemon status" };
const installStatus = { schema: CliInstallStatusSchema, name: "install status" };

export const getDesktopDaemonStatus = () => ask("desktop_daemon_status", daemonStatus);
export const startDesktopDaemon = () => ask("start_desktop_daemon", daemonStatus);

export interface DesktopDaemonStop {
  reason?: "manual_ipc" | "settings" | "host_remove";
  /** Which daemon is meant, as its status said: another may have taken its place. */
  pid?: number;
  startedAt?: string;
}

export const stopDesktopDaemon = ({ reason = "manual_ipc", ...daemon }: DesktopDaemonStop = {}) =>
  ask("stop_desktop_daemon", daemonStatus, { reason, ...daemon });

export const getDesktopDaemonLogs = () =>
  ask("desktop_daemon_logs", { schema: DesktopLogsSchema, name: "desktop daemon logs" });
export const getDesktopAppLogs = () => ask("desktop_app_logs", { schema: DesktopLogsSchema, name: "desktop app logs" });
export const getDesktopSandboxDiagnostics = () =>
  ask("desktop_sandbox_diagnostics", {
    schema: DesktopSandboxDiagnosticsSchema,
    name: "desktop sandbox diagnostics",
  });

export async function getDesktopUpdaterDiagnostics(): Promise<DesktopUpdaterDiagnostics> {
  const { data, error } = DesktopUpdaterDiagnosticsSchema.safeParse(
    await invokeDesktopCommand("desktop_update_diagnostics"),
  );
  if (data) return data;
  const isFile = error.issues[0]?.path.length;
  throw new Error(`Unexpected desktop updater ${isFile ? "diagnostic file" : "diagnostics"} response.`);
}

/** What the command-line tool prints about its daemon. */
export const getCliDaemonStatus = () => ask("cli_daemon_status", { schema: z.string(), name: "CLI daemon status" });
export const getCliInstallStatus = () => ask("get_cli_install_status", installStatus);
export const installCli = () => ask("install_cli", installStatus);

/** The skills that earlier versions let the shell keep; not yet checked. */
export const readLegacySkillSelection = () => invokeDesktopCommand("read_legacy_skill_selection");
export async function deleteLegacySkillSelection(): Promise<void> {
  await invokeDesktopCommand("delete_legacy_skill_selection");
}
