/*
 * Calls the shell's commands from a blank page, without the app, to check what comes back over the
 * bridge. It covers migrated settings, the project to open at the start, a daemon that can't
 * start, a malformed answer and messages through a local socket. Two small servers are set up
 * first: one speaks WebSocket on a socket file, the other occupies the port the shell is given.
 */
import { once } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import { createServer } from "node:http";
import { createServer as createTcpServer, type AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium } from "playwright-core";
import { WebSocketServer } from "ws";
import { expect, inject, test } from "vitest";
import { installBridge } from "../../desktop/bridge.ts";
import { createDesktopShell } from "../../desktop/shell.ts";
import type { DesktopHost } from "../../src/device/desktop-bridge.ts";
import type { DesktopLogs } from "../../src/host-runtime/desktop-daemon/desktop-daemon-commands.ts";

declare const desktop: Required<DesktopHost>;

test("a page reaches the shell's settings, its daemon, and daemons behind a local socket", async () => {
  const home = await mkdtemp(join(tmpdir(), "ruvak shell-"));
  const socketPath = join(home, "daemon.sock");
  const server = createServer().listen(socketPath);
  // Answers any message with "hi", so that text arriving in the page proves the way there and
  // back.
  new WebSocketServer({ server }).on("connection", (line) => line.on("message", () => line.send("hi")));
  // Holds a free port that the system picks and hangs up on whoever connects. A daemon can't
  // listen there, and none answers there either.
  const other = createTcpServer((socket) => socket.destroy()).listen(0, "127.0.0.1");
  await once(other, "listening");

  const browser = await chromium.launch({ executablePath: inject("chromium") });
  const page = await browser.newPage();
  const shell = await createDesktopShell({
    port: (other.address() as AddressInfo).port,
    home,
    version: "1.0.0",
    openProject: "/project",
    malformed: ["desktop_sandbox_diagnostics"],
    // The wrapper looks up `emit` when an event is sent. Passing `emit` itself would throw here,
    // as the constant is declared further down.
    emit: (name, payload) => emit(name, payload),
  });
  const emit = await installBridge(page, shell.invoke);
  await page.goto("about:blank");
  const invoke = (command: string, args: Record<string, unknown> = {}) =>
    page.evaluate(([name, given]) => desktop.invoke(name, given), [command, args] as const);

  const legacy = (releaseChannel: string) => invoke("migrate_legacy_desktop_settings", { releaseChannel });
  expect(await legacy("beta")).toMatchObject({ releaseChannel: "beta" });
  // The first migration counts: "stable" comes after "beta" and changes nothing.
  expect(await legacy("stable")).toMatchObject({ releaseChannel: "beta", daemon: { manageBuiltInDaemon: true } });
  const pending = () => page.evaluate(() => desktop.getPendingOpenProject());
  // The project is handed out once. The second call gets undefined, so a page that asks again does
  // not open it again.
  expect([await pending(), await pending()]).toEqual(["/project", undefined]);
  expect(await invoke("desktop_daemon_status")).toMatchObject({ status: "stopped" });
  await expect(invoke("start_desktop_daemon")).rejects.toThrow(/Port \d+ is in use/);
  // The failure above has to be in the log as well, under the name of its command.
  const { contents } = (await invoke("desktop_app_logs")) as DesktopLogs;
  expect(contents).toMatch(/"start_desktop_daemon" has failed: Port \d+ is in use/);
  // This command was listed as malformed when the shell was made, so its answer comes without the
  // `enabled` field.
  expect(await invoke("desktop_sandbox_diagnostics")).not.toHaveProperty("enabled");

  // The listener is registered before the transport is opened, so the "open" event can't be
  // missed. On "open" the page sends its text, and the first "message" settles the promise.
  const answer = page.evaluate(async (transportPath) => {
    const session = { sessionId: "s" };
    const heard = new Promise((resolve) => {
      void desktop.events.on?.("local-daemon-transport-event", (event) => {
        const { kind, text } = (event as { payload: { kind: string; text?: string } }).payload;
        if (kind === "open") void desktop.invoke("send_local_daemon_transport_message", { ...session, text: "hi" });
        if (kind === "message") resolve(text);
      });
    });
    await desktop.invoke("open_local_daemon_transport", {
      ...session,
      target: { transportType: "socket", transportPath },
    });
    return heard;
  }, socketPath);
  expect(await answer).toBe("hi");

  await browser.close();
  await shell.close();
  other.close();
  server.close().closeAllConnections();
  await rm(home, { recursive: true });
});
