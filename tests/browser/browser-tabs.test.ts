/*
 * Tests browser tabs from two sides: agents send commands through the daemon's browser hosts, and
 * a person uses the controls of the page. The extended test serves a small shop from a local HTTP
 * server and gives the test page a bridge to a desktop shell. Both tests navigate after these
 * fixtures are set up, so the app starts with the bridge in place. What happened inside the shop
 * is read from its title, its console output and its address.
 */
import { once } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { vi } from "vitest";
import { startDaemon, type Daemon } from "../../daemon/daemon.ts";
import { installBridge } from "../../desktop/bridge.ts";
import { createDesktopShell } from "../../desktop/shell.ts";
import type { BrowserAutomationCommand } from "../../src/protocol/browser-automation.ts";
import { appTest } from "./page-test.ts";

/**
 * Each element leaves a trace a test can read: the button changes the title, the file input logs
 * name and size, and a drop logs what the drag carried. The button's text runs across a nested
 * element, so its name is "Buy tea" although no single text node says so.
 */
const shop = `<title>Shop</title>
  <button id="buy" onclick="document.title = 'Bought'">Buy <b>tea</b></button>
  <a target="_blank" href="/more">More</a>
  <input type="file" onchange="console.info('Got', files[0].name, files[0].size)">
  <p draggable="true" ondragstart="event.dataTransfer.setData('text', 'tea')">Tea</p>
  <form ondrop="console.log({ basket: event.dataTransfer.getData('text') })"></form>`;

const findMain = ({ host: { world } }: Daemon) =>
  world.workspaces.directory.entries.find(({ name }) => name === "main")!;

/** What an agent in the demo's main workspace does with a browser tab. */
function use({ host: { world } }: Daemon, workspaceId: string, command: string, args = {}) {
  // The cast lets a test pass any command name with loose arguments, so a misspelt one shows up at
  // run time and not in the type check.
  const wanted = { command, args } as BrowserAutomationCommand;
  return world.browserHosts.use({ agentId: "a", cwd: "/", workspaceId }, wanted);
}

/** A page's site, and the page's window as one of the desktop app. */
const desktopTest = appTest.extend<{ site: string; desktop: Page }>({
  // oxlint-disable-next-line no-empty-pattern -- the runner reads the names of the fixtures that are needed
  site: async ({}, give) => {
    // The path is ignored, so the shop's link to /more gets the same page as the root does.
    const server = createServer((_, response) => response.setHeader("content-type", "text/html").end(shop));
    // Port 0 lets the system pick a free port, which can be read from the address once the server
    // listens.
    await once(server.listen(0, "127.0.0.1"), "listening");
    await give(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`);
    // Closing alone would wait for connections the browser still holds open, so these are ended
    // too.
    server.close().closeAllConnections();
  },
  desktop: async ({ page, daemon }, give) => {
    // The space in the directory name makes the shell work with a path that contains one.
    const home = await mkdtemp(join(tmpdir(), "ruvak shell-"));
    const shell = await createDesktopShell({ port: daemon.port, home, version: "1.0.0", emit: () => {} });
    await installBridge(page, shell.invoke, { platform: "linux" });
    await daemon.host.world.config.apply({ browserTools: { enabled: true } });
    await give(page);
    // The shell is closed before its home is removed, so it does not lose its files while running.
    await shell.close();
    await rm(home, { recursive: true });
  },
});

desktopTest(
  "agents drive the tabs of their own host, and no others",
  async ({ desktop: page, site: url, address, daemon, expect }) => {
    const home = await mkdtemp(join(tmpdir(), "ruvak-"));
    // The second daemon has to accept the address of the first as an origin, since the one page
    // talks to both.
    const other = await startDaemon({ port: 0, dist: home, home, origins: [address], speed: Infinity });
    // Browser tools are off until the configuration turns them on; the desktop fixture did that
    // for the first daemon alone.
    await expect(use(other, "w", "list_tabs")).rejects.toThrow("switched off");
    await other.host.world.config.apply({ browserTools: { enabled: true } });
    const times = { createdAt: "2026-01-01T00:00:00Z", updatedAt: "2026-01-01T00:00:00Z" };
    const connections = [{ type: "directTcp", endpoint: `127.0.0.1:${other.port}`, useTls: false }];
    const saved = JSON.stringify([{ serverId: other.host.identity.serverId, connections, ...times }]);
    // An init script runs in each frame before the page's own scripts. The check for the top frame
    // keeps the entry out of sites shown in tabs, and ??= leaves a registry that is already stored
    // as it is.
    await page.addInitScript((hosts) => {
      if (self === top) localStorage["@ruvak:daemon-registry"] ??= hosts;
    }, saved);
    await page.goto(address);

    const { id } = findMain(daemon);
    const empty = { command: "list_tabs", tabs: [] };
    // Both hosts must answer with an empty list first, which shows that the window is connected to
    // each of them. Until then the call may reject, and the wait tries again.
    for (const host of [other, daemon])
      await vi.waitFor(async () => expect(await use(host, id, "list_tabs")).toEqual(empty), 20_000);
    const { agents } = daemon.host.world;
    const agent = agents.inWorkspace(id).find(({ snapshot }) => !snapshot.archivedAt)!;
    await agent.prompt({ text: `/browse ${url}` });
    await agents.whenSettled(agent.id);
    expect(agent.lastMessage).toContain('button "Buy tea"');
    // An array in toMatchObject must also agree in length, so the agent has opened exactly one
    // tab.
    const { tabs } = (await use(daemon, id, "list_tabs")) as { tabs: { browserId: string }[] };
    expect(tabs).toMatchObject([{ url, title: "Shop", workspaceId: id }]);
    const { browserId } = tabs[0]!;
    await use(daemon, id, "click", { browserId, selector: "#buy" });
    // Both values are read inside the shop, so 390 is the width of the tab's own page and not of
    // the app around it.
    const expression = "[document.title, innerWidth]";
    expect(await use(daemon, id, "evaluate", { browserId, expression })).toMatchObject({ value: ["Bought", 390] });

    // Four base64 characters without padding hold three bytes, hence the size 3 in the log below.
    const files = [{ name: "list.txt", data: "dGVh" }];
    await use(daemon, id, "upload", { browserId, selector: "input", files });
    await use(daemon, id, "drag", { browserId, from: { selector: "p" }, to: { selector: "form" } });
    expect(await use(daemon, id, "logs", { browserId })).toMatchObject({
      logs: [
        { level: "info", text: "Got list.txt 3" },
        { level: "log", text: '{"basket":"tea"}' },
      ],
    });

    // The tab is still open on the first daemon here, so the empty list and the refusals below
    // come from the separation of hosts and not from a missing tab.
    expect(await use(other, id, "list_tabs")).toEqual(empty);
    for (const command of ["snapshot", "resize", "close_tab"])
      await expect(use(other, id, command, { browserId, width: 9, height: 9 })).rejects.toThrow("No browser tab found");
    await use(daemon, id, "close_tab", { browserId });
    expect(await use(daemon, id, "list_tabs")).toEqual(empty);

    await other.close();
    await rm(home, { recursive: true });
  },
);

desktopTest(
  "a person uses a page, and tells an agent about something in it",
  async ({ desktop: page, site, address, expect }) => {
    // Where a new tab begins.
    await page.route("https://**", (route) =>
      route.fulfill({ contentType: "text/html", body: "<title>Start</title>" }),
    );
    await page.goto(address);
    await page.getByRole("button", { name: /(^|, )main/ }).click();
    const tabs = page.getByRole("tab").filter({ visible: true });
    await tabs.first().waitFor();
    await page.keyboard.press("Control+T");
    await page.getByTestId("workspace-new-tab-browser").filter({ visible: true }).click();
    const url = page.getByRole("textbox", { name: "Browser URL" });
    await url.fill(site.replace("http://", ""));
    await url.press("Enter");
    const guest = page.frameLocator("webview iframe").first();
    await guest.getByRole("button", { name: "Buy tea" }).click();
    await tabs.filter({ hasText: "Bought" }).waitFor();

    await page.getByRole("button", { name: "Annotate element" }).click();
    // With annotating switched on, this click picks the button as the subject of the message.
    await guest.locator("#buy").click();
    await page.getByRole("textbox", { name: /^Message to the agent/ }).fill("Make it green");
    await page.getByRole("button", { name: "Attach" }).click();
    // The link asks for a new window. The visible address field ends up at the site plus "more",
    // which needs no slash between them because the site already ends in one.
    await guest.getByText("More").click();
    await expect.poll(() => url.filter({ visible: true }).inputValue()).toBe(`${site}more`);

    // The attachment is looked for in the first tab, which was there before the browser tab was
    // opened.
    await tabs.first().click();
    await page.getByRole("button", { name: "Open browser element attachment" }).filter({ visible: true }).waitFor();
  },
);
