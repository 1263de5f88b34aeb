/*
 * Keeps a text log under the given home, which add extends and a command reads back whole.
 */
import { appendFileSync, mkdirSync, writeFileSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import type { Commands } from "./command.ts";

/** What has happened in the shell since it was started. */
export function openAppLog(home: string) {
  const logPath = join(home, "logs/app.log");
  mkdirSync(dirname(logPath), { recursive: true });
  // Empties an existing file. The mode applies only to a new one.
  writeFileSync(logPath, "", { mode: 0o600 });
  const commands: Commands = {
    desktop_app_logs: async () => ({ logPath, contents: await readFile(logPath, "utf8") }),
  };
  // Written synchronously, so lines keep their order.
  return { commands, add: (text: string) => appendFileSync(logPath, `${new Date().toISOString()} ${text}\n`) };
}
