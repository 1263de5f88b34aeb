import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { chromium, type CDPSession, type Page } from "playwright-core";
import { startDaemon, type Daemon } from "../daemon/daemon.ts";
import { dist } from "../daemon/settings.ts";
import type { Agent } from "../daemon/world/agents/agent.ts";
import { findChromium, quietChromium } from "../scripts/find-chromium.ts";
import type { getHostRuntimeStore } from "../src/host-runtime/store/get-host-runtime-store.ts";
import type { SessionStore } from "../src/session/session-store.ts";
import type { Row } from "./row.ts";

const words = 40;
const rounds = 6;
/** Faster than anyone reads, and slow enough that each word is drawn. */
const pace = 40;

interface App {
  sessionStore: SessionStore;
  getHostRuntimeStore: typeof getHostRuntimeStore;
}

/** Gets hold of the app's stores: the bundler defines each module through `__d`. Runs in the page. */
function findStores(): void {
  type Define = (factory: (...args: { exports?: Partial<App> }[]) => unknown, ...rest: unknown[]) => void;
  let define: Define | undefined;
  Object.defineProperty(globalThis, "__d", {
    set: (real: Define) => {
      define = real;
    },
    get:
      (): Define =>
      (factory, ...rest) =>
        define?.(
          (...args) => {
            factory(...args);
            const { sessionStore, getHostRuntimeStore: getStore } = args[4]?.exports ?? {};
            if (sessionStore) Object.assign(globalThis, { sessionStore });
            if (getStore) Object.assign(globalThis, { getHostRuntimeStore: getStore });
          },
          ...rest,
        ),
  });
}

/** Brings all that an agent has ever said onto the device. */
async function loadAll(page: Page, agentId: string): Promise<void> {
  await page.evaluate(async (id) => {
    const { sessionStore, getHostRuntimeStore: getStore } = globalThis as unknown as App;
    for (;;) {
      const [serverId, session] = [...sessionStore.getState().sessions][0]!;
      const range = session.agentTimelineCursor.get(id);
      if (range && !session.agentTimelineHasOlder.get(id)) return;
      if (!range) await new Promise((resolve) => setTimeout(resolve, 50));
      else
        await getStore().fetchAgentTimeline(serverId, id, {
          direction: "before",
          cursor: { epoch: range.epoch, seq: range.startSeq },
          limit: 5000,
          projection: "projected",
        });
    }
  }, agentId);
}

async function readMetrics(devtools: CDPSession): Promise<Record<string, number>> {
  const { metrics } = await devtools.send("Performance.getMetrics");
  return Object.fromEntries(metrics.map(({ name, value }) => [name, value]));
}

function say(agent: Agent, text: string): void {
  agent.record({ type: "assistant_message", text, messageId: "bench" }, "bench");
}

/** How long the page's main thread is busy with a word. */
async function measureWords(daemon: Daemon, devtools: CDPSession, agentId: string): Promise<number> {
  const agent = daemon.host.world.agents.get(agentId);
  say(agent, "\n\n"); // A new block, so that the text does not grow for ever.
  await wait(300);
  const before = await readMetrics(devtools);
  for (let count = 0; count < words; count += 1) {
    say(agent, "word ");
    await wait(pace);
  }
  await wait(300); // What has come is uncovered over some frames.
  const after = await readMetrics(devtools);
  return (after["TaskDuration"]! - before["TaskDuration"]!) / words;
}

/** A streamed word from the socket to the screen, with script, layout and paint, in a long conversation and a short one. */
export async function wordOnScreen(): Promise<Row[]> {
  const home = await mkdtemp(join(tmpdir(), "ruvak-"));
  const daemon = await startDaemon({ port: 0, dist, home, speed: Infinity, demo: true });
  const browser = await chromium.launch({ executablePath: findChromium(), args: quietChromium });
  const page = await browser.newPage();
  await page.addInitScript(findStores);
  const devtools = await page.context().newCDPSession(page);
  await devtools.send("Performance.enable");
  await page.goto(`http://127.0.0.1:${daemon.port}`);
  await page.getByRole("button", { name: /^main/ }).click();

  const conversations = await Promise.all(
    ["What does", "Every dinner"].map(async (title) => {
      const agent = daemon.host.world.agents.all.find(({ snapshot }) => snapshot.title?.startsWith(title));
      if (!agent) throw new Error(`The demo has no conversation "${title}"`);
      agent.change({ status: "running", activeTurn: { turnId: "bench", startedAt: new Date().toISOString() } });
      // Both show the same: how much there is to paint has no say.
      say(agent, "\n\nOne line of many.".repeat(40));
      return { id: agent.id, tab: page.getByRole("tab", { name: new RegExp(`^${title}`) }) };
    }),
  );
  const best = conversations.map(() => Infinity);
  // By turns, so that whatever else the machine does meets both.
  for (let round = 0; round < rounds; round += 1)
    for (const [index, { id, tab }] of conversations.entries()) {
      await tab.click();
      if (round === 0) await loadAll(page, id);
      await wait(500);
      best[index] = Math.min(best[index]!, await measureWords(daemon, devtools, id));
    }
  await browser.close();
  await daemon.close();
  await rm(home, { recursive: true });
  const [few, many] = best;
  return [{ name: "a streamed word on screen: into 10,000 entries over 10", figure: many! / few!, bound: 1.2 }];
}
