import type { Commands } from "./command.ts";

/** Plays the updates of the app: an offered version is being prepared at first, and can be installed from then on. */
export function createUpdateCommands({
  version,
  offered,
}: {
  version: string;
  offered?: string | undefined;
}): Commands {
  let checks = 0;
  return {
    desktop_get_runtime_info: () => ({ appVersion: version, runningUnderARM64Translation: false }),
    check_app_update() {
      checks += 1;
      const hasUpdate = offered !== undefined;
      return { hasUpdate, readyToInstall: hasUpdate && checks > 1, currentVersion: version, latestVersion: offered };
    },
    install_app_update: () => ({ installed: offered !== undefined, version: offered ?? version }),
    get_local_daemon_version: () => ({ version }),
    run_local_daemon_update: () => ({ exitCode: 0, stdout: "The daemon comes with the app.\n", stderr: "" }),
    desktop_update_diagnostics: () => ({
      platform: process.platform,
      currentVersion: version,
      targetVersion: offered,
      state: null,
      stdout: null,
      stderr: null,
    }),
  };
}
