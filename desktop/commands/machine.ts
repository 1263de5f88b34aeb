import type { Commands } from "./command.ts";

/** What else the page asks of the machine. This shell has no sandbox and no tool to install. */
export const machineCommands: Commands = {
  desktop_sandbox_diagnostics: () => ({ enabled: false, reason: "This shell runs without one." }),
  get_cli_install_status: () => ({ installed: false }),
  install_cli() {
    throw new Error("This shell brings no command-line tool along.");
  },
};
