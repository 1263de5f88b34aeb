import { toErrorMessage } from "../src/base/error-message.ts";
import { BuiltInDaemon, type BuiltInDaemonOptions } from "./built-in-daemon.ts";
import { openAppLog } from "./commands/app-log.ts";
import { createAttachmentCommands } from "./commands/attachments.ts";
import type { Commands } from "./commands/command.ts";
import { createCommandLineCommands } from "./commands/command-line-tool.ts";
import { createDaemonCommands } from "./commands/daemon.ts";
import { createLegacySkillCommands } from "./commands/legacy-skills.ts";
import { machineCommands } from "./commands/machine.ts";
import { openTargetCommands } from "./commands/open-targets.ts";
import { openSettings } from "./commands/settings.ts";
import { createTransportCommands } from "./commands/transport.ts";
import { createUpdateCommands } from "./commands/updates.ts";
import { requireLocalFolder } from "./local-folder.ts";

export interface DesktopShellOptions extends BuiltInDaemonOptions {
  version: string;
  /** The version of an update to play. */
  offeredUpdate?: string | undefined;
  /** A folder that the system has asked to open as a project. The page fetches it once. */
  openProject?: string | undefined;
  /** The commands whose answers are to be malformed, to see what the page makes of them. */
  malformed?: readonly string[] | undefined;
  /** The commands that are to fail. */
  failing?: readonly string[] | undefined;
  emit: (name: string, payload: object) => void;
  /** Opens another window. */
  openWindow?: () => Promise<void>;
  /** Removes what the pages in browser tabs have stored. */
  clearBrowserData?: () => Promise<void>;
}

/** The desktop shell without its window. */
export async function createDesktopShell(options: DesktopShellOptions) {
  const daemon = new BuiltInDaemon(options);
  const settings = await openSettings(options.home);
  const log = openAppLog(options.home);
  log.add(`Ruvak ${options.version} has started`);
  let { openProject } = options;
  const commands: Commands = {
    ...settings.commands,
    ...log.commands,
    ...createDaemonCommands(daemon),
    ...createTransportCommands(options.emit),
    ...createUpdateCommands({ version: options.version, offered: options.offeredUpdate }),
    ...createLegacySkillCommands(options.home),
    ...createAttachmentCommands(options.home),
    ...createCommandLineCommands(options),
    ...machineCommands,
    ...openTargetCommands,
    /** This window has no menu, so its log says what one would have been told. */
    rest_menu_keys(args) {
      const { isCapturing } = args as { isCapturing?: unknown };
      log.add(isCapturing === true ? "The menu's keys rest" : "The menu's keys count again");
    },
    clear_browser_data: () => options.clearBrowserData?.(),
    take_pending_project() {
      const path = openProject;
      openProject = undefined;
      return path;
    },
    async open_window(args) {
      const { pendingOpenProjectPath } = args as { pendingOpenProjectPath?: unknown };
      openProject = await requireLocalFolder(pendingOpenProjectPath);
      await options.openWindow?.();
    },
  };
  return {
    invoke: async (name: string, args: unknown): Promise<unknown> => {
      const command = Object.hasOwn(commands, name) ? commands[name] : undefined;
      if (!command) throw new Error(`The desktop shell does not know "${name}".`);
      if (options.malformed?.includes(name)) return ["malformed"];
      try {
        if (options.failing?.includes(name)) throw new Error("It is to fail.");
        return await command(args);
      } catch (error) {
        log.add(`"${name}" has failed: ${toErrorMessage(error)}`);
        throw error;
      }
    },
    /** Ends what the shell has started, unless the person wants it to go on. */
    async close(): Promise<void> {
      if (daemon.isOwned && !settings.read().daemon.keepRunningAfterQuit) await daemon.stop();
    },
  };
}
