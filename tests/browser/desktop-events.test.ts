/*
 * Runs the desktop shell against the test daemon and sends its events to a page: a folder to open,
 * an agent to show, and the notice of quitting. Page and shell are joined through the bridge,
 * commands going one way and events the other. After each event the test waits for its visible
 * effect before it sends the next.
 */
import { mkdir, mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { installBridge } from "../../desktop/bridge.ts";
import { createDesktopShell } from "../../desktop/shell.ts";
import { appTest } from "./page-test.ts";

appTest(
  "the desktop shell has folders opened as projects, and agents in their tabs",
  async ({ page, address, daemon }) => {
    const home = await mkdtemp(join(tmpdir(), "ruvak shell-"));
    const [early, late] = [join(home, "at-the-start"), join(home, "while-open")];
    await Promise.all([mkdir(early), mkdir(late)]);
    // Bridge and shell need each other. The callback names `shell` before it exists, which works
    // because it runs when the page sends a command, and the page is opened after the shell is
    // made.
    const emit: Awaited<ReturnType<typeof installBridge>> = await installBridge(page, (command, args) =>
      shell.invoke(command, args),
    );
    const shell = await createDesktopShell({ port: daemon.port, home, version: "1.0.0", openProject: early, emit });

    await page.goto(address);
    await page.getByText("at-the-start").waitFor();
    emit("open-project", { path: late });
    await page.getByText("while-open").waitFor();

    const { identity, world } = daemon.host;
    // Picks the agent whose title mentions the spreadsheet, since the question awaited below is in
    // its tab.
    const asking = world.agents.all.find(({ snapshot }) => snapshot.title?.includes("spreadsheet"));
    emit("open-agent", { serverId: identity.serverId, agentId: asking?.id });
    await page.getByText("Two things I can't see from the code.").waitFor();

    emit("quitting", undefined);
    await page.getByText("Quitting Ruvak").waitFor();

    await shell.close();
    await rm(home, { recursive: true });
  },
);
