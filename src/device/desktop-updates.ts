/*
 * Sends update and version commands to the desktop shell and turns its unchecked answers into
 * typed results. Each field has its own fallback, so a bad field costs only itself, and a schema
 * fails as a whole only for an answer that is no object. Reading functions then give an empty
 * result, while checking for, installing and running an update throw. The result of a daemon
 * update can be passed on to be written out as a report.
 */
import { z } from "zod";
import { invokeDesktopCommand, isDesktopShellRuntime } from "./desktop-bridge";

/** Only the desktop shell updates itself and the daemon that it brings along. */
export { isDesktopShellRuntime as shouldShowDesktopUpdateSection };

/**
 * " New " becomes "New"; blank text, null, a missing field and a value of another type all become
 * null.
 */
const text = z
  .string()
  .transform((value) => value.trim() || null)
  .nullable()
  .catch(null);
/**
 * What a process has printed stays as it came, with its spaces and line breaks. Only a value that
 * is no string becomes empty.
 */
const rawText = z.string().catch("");
/**
 * Nothing is converted: the string "true" and the number 1 both give false, so only a real `true`
 * turns a flag on.
 */
const flag = z.boolean().catch(false);

const LocalDaemonVersionSchema = z.object({ version: text, error: text });
export type LocalDaemonVersionResult = z.infer<typeof LocalDaemonVersionSchema>;

const DesktopRuntimeInfoSchema = z.object({
  appVersion: text,
  /** An Intel build on a Mac with Apple silicon. */
  runningUnderARM64Translation: flag,
});
export type DesktopRuntimeInfo = z.infer<typeof DesktopRuntimeInfoSchema>;

const DesktopAppUpdateCheckSchema = z.object({
  /** A newer version exists, and with the second flag it can be installed now. */
  hasUpdate: flag,
  readyToInstall: flag,
  currentVersion: text,
  latestVersion: text,
  body: text,
  date: text,
  errorMessage: text,
});
export type DesktopAppUpdateCheck = z.infer<typeof DesktopAppUpdateCheckSchema>;

const DesktopAppUpdateInstallSchema = z.object({ installed: flag, version: text, message: text });
export type DesktopAppUpdateInstall = z.infer<typeof DesktopAppUpdateInstallSchema>;

/**
 * An exit code that is missing or no number counts as 1, so that an unclear answer doesn't pass
 * for the 0 of a success.
 */
const LocalDaemonUpdateSchema = z.object({ exitCode: z.number().catch(1), stdout: rawText, stderr: rawText });
export type LocalDaemonUpdateResult = z.infer<typeof LocalDaemonUpdateSchema>;

export function parseLocalDaemonVersionResult(answer: unknown): LocalDaemonVersionResult {
  const unreadable = { version: null, error: "Unexpected response from version check." };
  // An empty object does not lead here: it parses to null for both fields, without this error
  // text.
  return LocalDaemonVersionSchema.safeParse(answer).data ?? unreadable;
}

export async function getLocalDaemonVersion(): Promise<LocalDaemonVersionResult> {
  return parseLocalDaemonVersionResult(await invokeDesktopCommand("get_local_daemon_version"));
}

export function parseDesktopRuntimeInfo(answer: unknown): DesktopRuntimeInfo {
  // Parsing an empty object lets the fallbacks of the fields fill the result, so a new field needs
  // no second default here.
  return DesktopRuntimeInfoSchema.safeParse(answer).data ?? DesktopRuntimeInfoSchema.parse({});
}

export async function getDesktopRuntimeInfo(): Promise<DesktopRuntimeInfo> {
  return parseDesktopRuntimeInfo(await invokeDesktopCommand("desktop_get_runtime_info"));
}

export type ReleaseChannel = "stable" | "beta";

export interface DesktopAppUpdateRequest {
  releaseChannel: ReleaseChannel;
  /** Whether the person has asked for it. */
  intent: "manual" | "automatic";
}

export async function checkDesktopAppUpdate(request: DesktopAppUpdateRequest): Promise<DesktopAppUpdateCheck> {
  const { data } = DesktopAppUpdateCheckSchema.safeParse(
    await invokeDesktopCommand("check_app_update", { ...request }),
  );
  // A default would have `hasUpdate: false` and read as "no update", so an unreadable answer is
  // thrown instead. If the command itself rejects, that error passes through unchanged.
  if (!data) throw new Error("Unexpected response while checking desktop updates.");
  return data;
}

/** The app restarts by itself once it is installed. */
export async function installDesktopAppUpdate(request: {
  releaseChannel: ReleaseChannel;
}): Promise<DesktopAppUpdateInstall> {
  const { data } = DesktopAppUpdateInstallSchema.safeParse(await invokeDesktopCommand("install_app_update", request));
  // An object without `installed` doesn't throw; it comes back with `installed: false`.
  if (!data) throw new Error("Unexpected response while installing desktop update.");
  return data;
}

export async function runLocalDaemonUpdate(): Promise<LocalDaemonUpdateResult> {
  const { data } = LocalDaemonUpdateSchema.safeParse(await invokeDesktopCommand("run_local_daemon_update"));
  if (!data) throw new Error("Unexpected response while updating local daemon.");
  return data;
}

export function buildDaemonUpdateDiagnostics({ exitCode, stdout, stderr }: LocalDaemonUpdateResult): string {
  // Only the empty string is replaced. Exit code 0 with stdout "ok" and no stderr gives "Exit
  // code: 0", a blank line, "STDOUT:", "ok", a blank line, "STDERR:" and "(empty)".
  const output = ["STDOUT:", stdout || "(empty)", "", "STDERR:", stderr || "(empty)"];
  return [`Exit code: ${exitCode}`, "", ...output].join("\n");
}
