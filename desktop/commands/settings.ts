import { join } from "node:path";
import { z } from "zod";
import { JsonFile } from "../../daemon/world/json-file.ts";
import type { Commands } from "./command.ts";

const releaseChannel = z.enum(["stable", "beta"]);
const notifications = z.object({ playSound: z.boolean() });
const daemon = z.object({ manageBuiltInDaemon: z.boolean(), keepRunningAfterQuit: z.boolean() });

const SettingsSchema = z.object({ releaseChannel, notifications, daemon });

const PatchSchema = z
  .object({ releaseChannel, notifications: notifications.partial(), daemon: daemon.partial() })
  .partial();
const LegacySchema = z.object({ releaseChannel, manageBuiltInDaemon: z.boolean() }).partial();
const FileSchema = z.object({ settings: SettingsSchema, hasTakenLegacyValues: z.boolean() });

const defaults: z.infer<typeof FileSchema> = {
  settings: {
    releaseChannel: "stable",
    notifications: { playSound: true },
    daemon: { manageBuiltInDaemon: true, keepRunningAfterQuit: false },
  },
  hasTakenLegacyValues: false,
};

/** The settings that the shell needs before there is a page. */
export async function openSettings(home: string) {
  const file = new JsonFile(join(home, "desktop-settings.json"), FileSchema);
  let held = (await file.read()) ?? defaults;

  async function patch(changes: z.infer<typeof PatchSchema>, hasTakenLegacyValues = held.hasTakenLegacyValues) {
    const { settings } = held;
    held = {
      settings: {
        releaseChannel: changes.releaseChannel ?? settings.releaseChannel,
        notifications: { ...settings.notifications, ...changes.notifications },
        daemon: { ...settings.daemon, ...changes.daemon },
      },
      hasTakenLegacyValues,
    };
    await file.write(held);
    return held.settings;
  }

  const commands: Commands = {
    get_desktop_settings: () => held.settings,
    patch_desktop_settings: (args) => patch(PatchSchema.parse(args)),
    /** The page offers what it kept in earlier versions at every start; what was chosen here since then stands. */
    migrate_legacy_desktop_settings(args) {
      if (held.hasTakenLegacyValues) return held.settings;
      const { manageBuiltInDaemon, ...rest } = LegacySchema.parse(args);
      return patch({ ...rest, ...(manageBuiltInDaemon !== undefined && { daemon: { manageBuiltInDaemon } }) }, true);
    },
  };
  return { commands, read: () => held.settings };
}
