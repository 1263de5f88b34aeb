import type { Commands } from "./command.ts";

/** What else the page asks of the machine. This shell has no sandbox. */
export const machineCommands: Commands = {
  desktop_sandbox_diagnostics: () => ({ enabled: false, reason: "This shell runs without one." }),
  are_notifications_supported: () => true,
};
