import { setTimeout as wait } from "node:timers/promises";
import type { Page } from "playwright-core";
import type { Daemon } from "../daemon/daemon.ts";
import type { Agent } from "../daemon/world/agents/agent.ts";
import type { getHostRuntimeStore } from "../src/host-runtime/store/get-host-runtime-store.ts";
import type { SessionStore } from "../src/session/session-store.ts";
import { openDemoPage } from "./demo-page.ts";
import { followModules } from "./follow-modules.ts";
import type { Row } from "./row.ts";
import { watchWork } from "./watch-work.ts";

const wordsARound = 40;
const rounds = 6;
/** Faster than anyone reads, and slow enough that each word is drawn. */
const pace = 40;

interface App {
  sessionStore: SessionStore;
  getHostRuntimeStore: typeof getHostRuntimeStore;
}

/** Gets hold of the app's stores. Runs in the page. */
export function findStores(): void {
  Object.assign(globalThis, {
    onModule({ sessionStore, getHostRuntimeStore: getStore }: Partial<App>) {
      if (sessionStore) Object.assign(globalThis, { sessionStore });
      if (getStore) Object.assign(globalThis, { getHostRuntimeStore: getStore });
    },
  });
}

/** Brings all that an agent has ever said onto the device. */
export async function loadAll(page: Page, agentId: string): Promise<void> {
  await page.evaluate(async (id) => {
    const { sessionStore, getHostRuntimeStore: getStore } = globalThis as unknown as App;
    for (;;) {
      const [serverId, session] = [...sessionStore.getState().sessions][0]!;
      const range = session.agentTimelineCursor.get(id);
      if (range && !session.agentTimelineHasOlder.get(id)) return;
      await getStore().fetchAgentTimeline(serverId, id, {
        direction: range ? "before" : "tail",
        ...(range && { cursor: { epoch: range.epoch, seq: range.startSeq } }),
        limit: 5000,
        projection: "projected",
      });
    }
  }, agentId);
}

function say(agent: Agent, text: string): void {
  agent.record({ type: "assistant_message", text, messageId: "bench" }, "bench");
}

/** What one word costs. */
async function measureWords(agent: Agent, readWork: () => Promise<number>): Promise<number> {
  say(agent, "\n\n"); // A new block, so that the text does not grow for ever.
  await wait(300);
  const before = await readWork();
  for (let count = 0; count < wordsARound; count += 1) {
    say(agent, "word ");
    await wait(pace);
  }
  await wait(300); // What has come is uncovered over some frames.
  return ((await readWork()) - before) / wordsARound;
}

/** Clicks on a tab, and comes back once its conversation is on the screen. */
async function showConversation(page: Page, title: string): Promise<void> {
  await page.evaluate(async (start) => {
    const tabs = [...document.querySelectorAll<HTMLElement>("[role=tab]")];
    const before = document.querySelectorAll("[data-history-row-id]").length;
    tabs.find((tab) => tab.textContent.startsWith(start))!.click();
    while (document.querySelectorAll("[data-history-row-id]").length === before)
      await new Promise(requestAnimationFrame);
    await new Promise(requestAnimationFrame);
  }, title);
}

interface Conversation {
  agent: Agent;
  title: string;
}

/** One of ten entries, and one of 10,000. */
function findConversations(daemon: Daemon): [Conversation, Conversation] {
  return ["What does", "Every dinner"].map((title) => {
    const agent = daemon.host.world.agents.all.find(({ snapshot }) => snapshot.title?.startsWith(title));
    if (!agent) throw new Error(`The demo has no conversation "${title}"`);
    return { agent, title };
  }) as [Conversation, Conversation];
}

/** So that whatever else the machine does meets both. */
const takeTurns = (round: number) => (round % 2 === 0 ? [0, 1] : [1, 0]);

/** Makes the first one longer, so that it ends with the same as the other. */
function lengthen([few, many]: [Conversation, Conversation], length: number): void {
  const missing = length - few.agent.timeline.entries.length;
  for (const { item, turnId } of many.agent.timeline.entries.slice(-missing)) few.agent.record(item, turnId);
}

/**
 * On screen, with script, layout and paint: how long it takes to open a long conversation that the device holds, and
 * what a streamed word costs in it, from the socket on.
 */
export async function longConversation(): Promise<Row[]> {
  const { daemon, openPage: openEmptyPage, close } = await openDemoPage();
  const conversations = findConversations(daemon);
  const openPage = async () => {
    const page = await openEmptyPage();
    await page.addInitScript(findStores);
    await page.addInitScript(followModules);
    await page.goto(`http://127.0.0.1:${daemon.port}`);
    await page.getByRole("button", { name: /\bmain\b/ }).click();
    await page.getByText("Commit the change?").waitFor();
    for (const { agent } of conversations) await loadAll(page, agent.id);
    return page;
  };

  const words = await openPage();
  const readWordWork = await watchWork(words);
  for (const { agent } of conversations) {
    agent.change({ status: "running", activeTurn: { turnId: "bench", startedAt: new Date().toISOString() } });
    // Both show the same: how much there is to paint has no say.
    say(agent, "\n\nOne line of many.".repeat(40));
  }
  const word = conversations.map(() => Infinity);
  for (let round = 0; round < rounds; round += 1)
    for (const index of takeTurns(round)) {
      const { agent, title } = conversations[index]!;
      await words.getByRole("tab", { name: new RegExp(`^${title}`) }).click();
      await wait(500);
      word[index] = Math.min(word[index]!, await measureWords(agent, readWordWork));
    }
  await words.context().close();

  for (const { agent } of conversations) agent.change({ status: "idle", activeTurn: null });
  lengthen(conversations, 100);
  const opening = conversations.map(() => Infinity);
  for (let round = 0; round < rounds; round += 1) {
    const page = await openPage();
    const readWork = await watchWork(page);
    for (const index of takeTurns(round)) {
      await wait(1000);
      const before = await readWork();
      await showConversation(page, conversations[index]!.title);
      opening[index] = Math.min(opening[index]!, (await readWork()) - before);
    }
    await page.context().close();
  }
  await close();
  return [
    {
      name: "a conversation that the device holds, from a click to the screen: 10,000 entries over 100",
      figure: opening[1]! / opening[0]!,
      bound: 1.5,
    },
    {
      name: "a streamed word, from the socket to the screen: into 10,000 entries over into 10",
      figure: word[1]! / word[0]!,
      bound: 1.2,
    },
  ];
}
