/*
 * Offers the operations of one BuiltInDaemon to the page by name, where only stopping takes
 * arguments.
 */
import { z } from "zod";
import type { BuiltInDaemon } from "../built-in-daemon.ts";
import type { Commands } from "./command.ts";

/**
 * stop compares pid and startedAt with the running daemon; it does not read the reason.
 */
const StopSchema = z.object({ reason: z.string(), pid: z.number().optional(), startedAt: z.string().optional() });

export function createDaemonCommands(daemon: BuiltInDaemon): Commands {
  return {
    desktop_daemon_status: () => daemon.status(),
    start_desktop_daemon: () => daemon.start(),
    stop_desktop_daemon: (args) => daemon.stop(StopSchema.parse(args)),
    restart_desktop_daemon: () => daemon.restart(),
    desktop_daemon_logs: () => daemon.logs(),
    cli_daemon_status: async () => JSON.stringify(await daemon.status(), null, 2),
  };
}
