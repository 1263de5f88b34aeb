import { access, mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { Commands } from "./command.ts";

const isWindows = process.platform === "win32";

/** Quoted for the system's own shell. */
function quote(text: string): string {
  return isWindows ? `"${text.replaceAll("%", "%%")}"` : `'${text.replaceAll("'", `'\\''`)}'`;
}

/** A small tool that prints the state of the daemon. It lies among the shell's own data, and is not on the PATH. */
export function createCommandLineCommands({ port, home }: { port: number; home: string }): Commands {
  const folder = join(home, "bin");
  const path = join(folder, isWindows ? "ruvak.cmd" : "ruvak");
  const words = [process.execPath, join(import.meta.dirname, "../print-daemon-status.ts"), String(port), home];
  const command = words.map(quote).join(" ");

  async function getStatus() {
    const installed = await access(path).then(
      () => true,
      () => false,
    );
    return { installed, path };
  }
  return {
    get_cli_install_status: getStatus,
    async install_cli() {
      await mkdir(folder, { recursive: true });
      await writeFile(path, isWindows ? `@${command}\r\n` : `#!/bin/sh\nexec ${command}\n`, { mode: 0o700 });
      return getStatus();
    },
  };
}
