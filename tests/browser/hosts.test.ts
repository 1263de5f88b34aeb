/*
 * Connects the page to daemons in the ways that a user can: the one beside it, a pairing link over
 * a relay, and an address with a password. The tests then close and restart a daemon, change its
 * identity or password, or make its requests fail, and expect the page to tell of it and recover.
 * Scripts that run before the page's own decide what it finds at the start, so they are added
 * before the first visit.
 */
import { once } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { inject } from "vitest";
import { WebSocketServer } from "ws";
import { startDaemon } from "../../daemon/daemon.ts";
import { startRelay } from "../../daemon/relay/relay.ts";
import { appTest } from "./page-test.ts";

appTest(
  "a page without a hint offers the daemon beside it, takes in another by its link, and waits for it",
  async ({ page, address, daemon }) => {
    const relay = await startRelay({ port: 0 });
    const home = await mkdtemp(join(tmpdir(), "ruvak-"));
    // Both starts use the same home and relay, which is how the page can know the second daemon
    // for the one that it was paired with.
    const startAway = () =>
      startDaemon({
        port: 0,
        dist: inject("pages").app,
        home,
        relay: relay.endpoint,
        isRelayOn: true,
        speed: Infinity,
        demo: true,
      });
    let away = await startAway();

    // The setter swallows what the served page assigns to this name. With a getter alone, that
    // assignment would throw in strict code.
    await page.addInitScript(() =>
      Object.defineProperty(window, "__RUVAK_INITIAL_DAEMON_CONNECTION__", { get: () => undefined, set() {} }),
    );
    // The tests' own daemon stands where a page without a hint looks for one.
    await page.addInitScript((port) => {
      window.WebSocket = class extends WebSocket {
        constructor(url: string | URL, protocols?: string | string[]) {
          super(String(url).replace("ws://localhost:6767/", `ws://127.0.0.1:${port}/`), protocols);
        }
      };
    }, daemon.port);
    // A dialog holds up the page, so its loading may not end before the answer. Hence the visit is
    // begun without waiting for it, then the question is accepted, and then the visit is awaited.
    // The listener has to be there before all that.
    const openAndAgree = async (url: string, question: string) => {
      const asked = page.waitForEvent("dialog", (dialog) => dialog.message().includes(question));
      const opening = page.goto(url);
      await (await asked).accept();
      await opening;
    };
    await openAndAgree(address, "Is this host yours?");
    const workspaces = page.getByRole("button", { name: /^handbook/ });
    await workspaces.waitFor();

    // The part after the # is what pairs. It is put behind the address of the tests' page, so the
    // link opens there.
    await openAndAgree(address + new URL(away.pairingUrl!).hash, "Is this link yours?");
    // Both daemons have a workspace of this name. The second row appears once the paired host is
    // connected, and the click waits for it.
    await workspaces.nth(1).click();
    await page.getByRole("textbox", { name: "Message agent..." }).waitFor();
    const isAway = page.getByText(/ is offline$/).filter({ visible: true });
    await away.close();
    await isAway.waitFor();

    // The page is not reloaded: it has to find the restarted daemon by itself.
    away = await startAway();
    await isAway.waitFor({ state: "detached" });
    await page.getByRole("textbox", { name: "Message agent..." }).fill("Hello");
    await page.getByRole("button", { name: "Send message" }).click();
    await page.getByText("I play scripts in place of a model").waitFor();

    await away.close();
    relay.close();
    await rm(home, { recursive: true });
  },
);

appTest("a daemon whose data was reset is taken in as the new one that it is", async ({ page, address, daemon }) => {
  const workspace = page.getByRole("button", { name: /^handbook/ });
  await page.goto(address);
  await workspace.waitFor();
  // The same daemon on the same port now gives another id, as it would with an empty home.
  const identity = { ...daemon.host.identity, serverId: "new" };
  Object.assign(daemon.host, { identity });
  await page.reload();
  await page.getByRole("button", { name: "Use this daemon" }).click();
  // The row of the old host may still be on screen, so the new id has to be in the page's storage
  // before the row is pressed.
  await page.waitForFunction(() => localStorage.getItem("@ruvak:daemon-registry")?.includes('"serverId":"new"'));
  await workspace.click();
  await page.waitForURL(/\/h\/new\//);
});

appTest(
  "a host that can't tell of its workspaces says why, and shows them once it can",
  async ({ page, address, daemon }) => {
    daemon.host.faults.beforeRequest = ({ type }) => {
      if (type === "fetch_workspaces_request") throw new Error("The disk is asleep.");
    };
    await page.goto(address);
    const reason = page.getByText(/The disk is asleep/);
    await reason.waitFor();
    await page.getByTestId("sidebar-away-state").waitFor();
    // An empty object takes away the hook. The page has to ask again of its own accord, since
    // nothing is pressed or reloaded here.
    daemon.host.faults = {};
    await page.getByRole("button", { name: /^handbook/ }).waitFor();
    await reason.waitFor({ state: "detached" });
  },
);

appTest("in a narrow window a form can't be put away while it connects", async ({ page, address, expect }) => {
  // It accepts a connection and then says nothing, which keeps the page at "Connecting..." for as
  // long as the test likes.
  const silent = new WebSocketServer({ port: 0, host: "127.0.0.1" });
  const refusal = Promise.withResolvers<void>();
  // Each line is closed once the promise is resolved, and one that comes after that is closed
  // right away.
  silent.on("connection", (line) => void refusal.promise.then(() => line.close()));
  await once(silent, "listening");
  await page.setViewportSize({ width: 390, height: 800 });
  await page.goto(`${address}/settings`);
  await page.getByRole("button", { name: "Switch host" }).click();
  await page.getByText("Add host").click();
  await page.getByRole("button", { name: "Direct connection" }).click();
  const host = page.getByRole("textbox", { name: "Host" });
  await host.fill(`127.0.0.1:${(silent.address() as AddressInfo).port}`);
  await page.getByRole("button", { name: "Connect", exact: true }).click();
  await page.getByText("Connecting...").waitFor();
  // This Escape must do nothing. That shows below, where the form is still there with its address
  // after the attempt has failed.
  await page.keyboard.press("Escape");
  refusal.resolve();
  await page.getByText(/^Couldn't connect/).waitFor();
  expect(await host.inputValue()).toMatch(/^127/);
  // With no attempt under way, the same key closes the form.
  await page.keyboard.press("Escape");
  await host.waitFor({ state: "detached" });
  silent.close();
});

appTest("a daemon that has a password is reached by it, also in another tab", async ({ page, address, daemon }) => {
  daemon.host.password = "hush";
  const context = page.context();
  await context.addInitScript(() => localStorage.setItem("@ruvak:e2e", "1")); // The page looks for no daemon by itself.
  // This tab is opened without any host, and later has to take up the connection that the first
  // one makes.
  const otherTab = await context.newPage();
  await otherTab.goto(address);
  await otherTab.getByRole("button", { name: "Direct connection" }).waitFor();
  await page.goto(address);
  await page.getByRole("button", { name: "Direct connection" }).click();
  await page.getByRole("textbox", { name: "Host" }).fill(address);
  const connect = page.getByRole("button", { name: "Connect", exact: true });
  await connect.click();
  // No password was given so far, and the page words this differently from a wrong one.
  await page.getByText(/Password required/).waitFor();
  const password = page.getByRole("textbox", { name: "Password" });
  await password.fill("other");
  await connect.click();
  await page.getByText(/Incorrect password/).waitFor();
  await password.fill("hush");
  await connect.click();
  await page.getByRole("button", { name: /^handbook/ }).waitFor();
  await otherTab.getByRole("button", { name: /^handbook/ }).waitFor();
  await otherTab.close();

  // The reloaded page still has "hush", which the daemon now refuses, so it has to ask for the new
  // password.
  daemon.host.password = "mum";
  await page.reload();
  const changed = page.getByRole("alert").getByLabel(/^Password for/);
  await changed.fill("mum");
  await connect.click();
  await changed.waitFor({ state: "detached" });
});
