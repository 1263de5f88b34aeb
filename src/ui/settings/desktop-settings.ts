import { z } from "zod";
import { isRecord } from "@/base/is-record";
import { invokeDesktopCommand, isDesktopShellRuntime } from "@/device/desktop-bridge";

/** What the desktop shell keeps itself, since it needs it before there is a page. Reads whatever the shell sends. */
const DesktopSettingsSchema = z.object({
  releaseChannel: z.enum(["stable", "beta"]).catch("stable"),
  notifications: z.object({ playSound: z.boolean().catch(true) }).catch({ playSound: true }),
  daemon: z
    .object({ manageBuiltInDaemon: z.boolean().catch(true), keepRunningAfterQuit: z.boolean().catch(false) })
    .catch({ manageBuiltInDaemon: true, keepRunningAfterQuit: false }),
});

export type DesktopSettings = z.infer<typeof DesktopSettingsSchema>;

/** Down to single fields of the two groups. */
export type DesktopSettingsPatch = { [Key in keyof DesktopSettings]?: Partial<DesktopSettings[Key]> };

function parseDesktopSettings(answer: unknown): DesktopSettings {
  return DesktopSettingsSchema.parse(isRecord(answer) ? answer : {});
}

export const DEFAULT_DESKTOP_SETTINGS = parseDesktopSettings({});

/** The defaults outside the desktop shell. */
export async function loadDesktopSettings(): Promise<DesktopSettings> {
  if (!isDesktopShellRuntime()) return DEFAULT_DESKTOP_SETTINGS;
  return parseDesktopSettings(await invokeDesktopCommand("get_desktop_settings"));
}

/** Gives what the shell holds afterwards. Outside the shell nothing happens. */
export async function updatePersistedDesktopSettings(patch: DesktopSettingsPatch): Promise<DesktopSettings> {
  if (!isDesktopShellRuntime()) return DEFAULT_DESKTOP_SETTINGS;
  return parseDesktopSettings(await invokeDesktopCommand("patch_desktop_settings", patch));
}

export interface LegacyDesktopSettings {
  manageBuiltInDaemon?: boolean;
  releaseChannel?: DesktopSettings["releaseChannel"];
}

/** Hands over what earlier versions kept among the app's own settings. The shell takes it once, however often it comes. */
export async function migrateLegacyDesktopSettings(values: LegacyDesktopSettings): Promise<void> {
  if (isDesktopShellRuntime()) await invokeDesktopCommand("migrate_legacy_desktop_settings", { ...values });
}
