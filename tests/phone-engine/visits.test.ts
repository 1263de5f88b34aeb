import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, beforeEach, expect, inject, test } from "vitest";
import { startDaemon, type Daemon } from "../../daemon/daemon.ts";
import { startRelay, type Relay } from "../../daemon/relay/relay.ts";
import { DaemonClient } from "../../src/client/daemon-client.ts";
import { visitPhone, type PhoneVisit } from "./visit-phone.ts";

const phone = inject("phone");
const folders: string[] = [];
async function makeFolder(): Promise<string> {
  const folder = await mkdtemp(join(tmpdir(), "ruvak-"));
  folders.push(folder);
  return folder;
}

let relay: Relay;
let daemon: Daemon;
/** Of the daemon's own data. */
let folder: string;
/** What the phone keeps. */
let home: string;

beforeAll(async () => {
  if (!phone) return;
  folder = await makeFolder();
  relay = await startRelay({ port: 0 });
  daemon = await startDaemon({
    port: 0,
    dist: folder,
    home: folder,
    speed: Infinity,
    demo: true,
    relay: relay.endpoint,
  });
});
beforeEach(async () => {
  home = await makeFolder();
});
afterAll(async () => {
  await daemon?.close();
  relay?.close();
  for (const folder of folders) await rm(folder, { recursive: true, force: true });
});

type Options = Partial<PhoneVisit> & { on?: "ios" | "android"; isAlone?: boolean };

function visit(steps: string, { on = "ios", isAlone = false, ...options }: Options = {}): Promise<string[]> {
  const { engine, bundles } = phone!;
  return visitPhone({
    engine,
    bundle: bundles[on],
    home,
    visit: steps,
    ...(!isAlone && { daemonPort: daemon.port }),
    ...options,
  });
}

const openWorkspace = `
  await phone.until("csv-export");
  await phone.press("csv-export");
  await phone.until("How should the file look?");
`;

test.skipIf(!phone).for(["ios", "android"] as const)(
  "on a new %s phone a person finds an agent, and answers it; the next start has it without the host",
  async (on) => {
    await visit(
      `${openWorkspace}
      await phone.type("Message agent...", "Semicolons, please");
      await phone.press("Send message");
      await phone.until("Semicolons, please");
      await phone.wait(1500);`,
      { on },
    );
    await visit(`await phone.until("csv-export"); await phone.until("Semicolons, please");`, { on, isAlone: true });
  },
);

test.skipIf(!phone)("a pairing link adds its host through the relay, once the person says so", async () => {
  const link = new URL(daemon.pairingUrl!);
  await visit(
    `await phone.untilAsked();
    phone.answer("Add host");
    await phone.until("csv-export", 20);`,
    { isAlone: true, launchUrl: `ruvak://pair${link.hash}` },
  );
});

test.skipIf(!phone)(
  "a tapped notification leads a cold start to a workspace that the phone does not know yet",
  async () => {
    await visit(`await phone.until("csv-export");`);
    const client = new DaemonClient({ url: `ws://127.0.0.1:${daemon.port}/ws`, clientId: "another" });
    const { id, workspaceId } = await client
      .connect()
      .then(() => client.createAgent({ provider: "claude", cwd: folder }));
    await client.sendAgentMessage(id, "Only just begun");
    await client.close();
    await visit(`await phone.until("Only just begun");`, {
      tappedNotification: { serverId: daemon.host.identity.serverId, workspaceId, agentId: id },
    });
  },
);

test.skipIf(!phone)("Android's back key goes back, and in the end leaves the app", async () => {
  const lines = await visit(
    `${openWorkspace}
    await phone.goBack();
    await phone.until("newer-node");
    await phone.goBack();`,
    { on: "android" },
  );
  expect(lines).toContain("[native] leaves the app");
});
