/*
 * Runs scripted agents in a demo daemon and compares what their words cost the app's page with a
 * much simpler baseline. One measurement sets a single conversation against a bare growing text,
 * by work on the main thread; the other sets typing beside four streaming panes against typing in
 * a plain field in silence. Both take the app and its baseline in turn within each round, and give
 * the median of the ratios.
 */
import { setTimeout as wait } from "node:timers/promises";
import type { Locator, Page } from "playwright-core";
import type { Daemon } from "../daemon/daemon.ts";
import type { Agent } from "../daemon/world/agents/agent.ts";
import { newId } from "../src/base/random.ts";
import type { getWorkspaceLayoutStore } from "../src/session/workspace-layout/get-layout-store.ts";
import { openDemoPage } from "./demo-page.ts";
import { followModules } from "./follow-modules.ts";
import type { Row } from "./row.ts";
import { traceKeys } from "./trace-keys.ts";
import { mean, typeInto, watchKeys } from "./typing.ts";
import { watchWork } from "./watch-work.ts";

/** As quick models write, in ms. */
const pace = 40;
/**
 * An odd number, so that the median is the middle one of the ratios.
 */
const rounds = 5;
const roundMs = 3000;

const sentence = "Everyone pays a share, and whoever stands first in the list takes the odd cent. ";
/**
 * The blank line at the end matters to the pieces as well: each has to end in white space, so
 * without it the last two words would match nothing. Sixty words give thirty pieces.
 */
const paragraph = `${sentence.repeat(4).trim()}\n\n`;
/** Two words each. */
const pieces = paragraph.match(/\S+\s+\S+\s+/g)!;

/** Lets agents write for so long, each two words at a time. */
async function speak(agents: readonly Agent[], milliseconds: number): Promise<void> {
  // Each wait aims at a moment counted from here, so delays do not add up. After a late piece the
  // next waits are shorter, or zero, until the pace is caught up.
  const start = performance.now();
  // Counts pieces, not time: 3000 ms at 40 ms is 75 for each agent, even when the machine is too
  // slow for the pace.
  for (let count = 0; count * pace < milliseconds; count += 1) {
    const text = pieces[count % pieces.length]!;
    for (const agent of agents) agent.record({ type: "assistant_message", text, messageId: "bench" }, "bench");
    await wait(Math.max(0, start + (count + 1) * pace - performance.now()));
  }
}

/**
 * Uses the turn id under which speak records its words.
 */
function beginTurn(agent: Agent): void {
  agent.change({ status: "running", activeTurn: { turnId: "bench", startedAt: new Date().toISOString() } });
}

/** A page with one text, as long as a view, to which a word is added in each frame. Runs in the page. */
function showBareText(words: readonly string[]): void {
  document.body.innerHTML = '<div style="height: 100vh; overflow: auto; font: 15px/23px sans-serif"><p></p></div>';
  const list = document.querySelector("div")!;
  const text = document.querySelector("p")!;
  const isFull = () => list.scrollHeight > list.clientHeight;
  let count = 0;
  const add = () => (text.textContent += words[(count += 1) % words.length]!);
  // Fills the view until it overflows, so that every later word also scrolls.
  while (!isFull()) add();
  // Global, so that oneStream can switch the growth on and off from outside.
  const state = { isGrowing: false };
  Object.assign(globalThis, { state });
  const draw = () => {
    // Asks for the next frame even while nothing grows, so that setting the flag is enough to
    // start.
    requestAnimationFrame(draw);
    if (!state.isGrowing) return;
    add();
    // Reading the height right after the text has changed makes the browser lay it out at once.
    list.scrollTop = list.scrollHeight;
  };
  draw();
}

/**
 * Sets up the reading of work once for a page, and gives a function that acts and returns only
 * what was added in that time.
 */
async function measureWork(page: Page, act: () => Promise<unknown>): Promise<() => Promise<number>> {
  const readWork = await watchWork(page);
  return async () => {
    // Two pages take turns, and a browser may hold back the frames of one that is not in front.
    await page.bringToFront();
    const before = await readWork();
    await act();
    return (await readWork()) - before;
  };
}

/**
 * Sorts a copy. Five numbers give the one at index 2, an even count the upper of the middle two;
 * an empty list has no median, so there must be at least one.
 */
const median = (numbers: readonly number[]) => numbers.toSorted((one, other) => one - other)[numbers.length >> 1]!;

async function oneStream(): Promise<Row> {
  const { daemon, page, openPage, close } = await openDemoPage();
  await page.goto(`http://127.0.0.1:${daemon.port}`);
  await page.getByRole("button", { name: /\bmain\b/ }).click();
  await page.getByRole("tab", { name: /^What does/ }).click();
  const agent = daemon.host.world.agents.all.find(({ snapshot }) => snapshot.title?.startsWith("What does"))!;
  beginTurn(agent);
  // Writes for a round before anything is measured, so that the first reading does not meet the
  // start of the answer.
  await speak([agent], roundMs);
  const bare = await openPage();
  await bare.evaluate(showBareText, paragraph.match(/\S+\s+/g)!);
  // Where people have the pointer while they read.
  for (const each of [page, bare]) await each.mouse.move(600, 300);

  const inApp = await measureWork(page, () => speak([agent], roundMs));
  // The bare page gets single words, one a frame: about 60 a second on a 60 Hz screen, against 50
  // from the agent.
  const onBare = await measureWork(bare, async () => {
    await bare.evaluate("state.isGrowing = true");
    await wait(roundMs);
    await bare.evaluate("state.isGrowing = false");
  });
  const ratios: number[] = [];
  // The app's reading comes first and the bare one right after it, so a slow spell of the machine
  // tends to touch both.
  for (let round = 0; round < rounds; round += 1) ratios.push((await inApp()) / (await onBare()));
  await close();
  return {
    name: "main thread while an agent streams 25 pieces a second into view, over a bare text with a word a frame",
    figure: median(ratios),
    bound: 1.5,
  };
}

interface App {
  getWorkspaceLayoutStore: typeof getWorkspaceLayoutStore;
}

/** Gets hold of the store of panes. Runs in the page. */
function findLayoutStore(): void {
  // Leaves a global onModule hook that keeps the getter when a module has it and passes over the
  // rest. It must be there before the modules load, so it goes in as an init script.
  Object.assign(globalThis, {
    onModule({ getWorkspaceLayoutStore: getStore }: Partial<App>) {
      if (getStore) Object.assign(globalThis, { getWorkspaceLayoutStore: getStore });
    },
  });
}

/** Shows the first four of these agents side by side. Runs in the page. */
function showFourPanes(agentIds: readonly string[]): void {
  const { getWorkspaceLayoutStore: getStore } = globalThis as unknown as App;
  const store = getStore().getState();
  const layouts = Object.entries(store.layoutByWorkspace);
  // The workspace is found by the first agent's id in its stored layout, so that agent must have
  // its tab by now.
  const [key] = layouts.find(([, layout]) => JSON.stringify(layout).includes(agentIds[0]!))!;
  // A fifth id is simply left over.
  const [first, second, third, fourth] = agentIds.map((id) => `agent_${id}`) as [string, string, string, string];
  store.hideExplorerSidebar(key);
  store.selectTabInPane(key, "main", first);
  // The new pane's id is needed for the last split. The first agent ends up top left, the second
  // top right, the third bottom left and the fourth bottom right.
  const right = store.splitPane(key, { tabId: second, targetPaneId: "main", position: "right" })!;
  store.splitPane(key, { tabId: third, targetPaneId: "main", position: "bottom" });
  store.splitPane(key, { tabId: fourth, targetPaneId: right, position: "bottom" });
}

async function createAgents({ host }: Daemon, count: number): Promise<Agent[]> {
  const { agents } = host.world;
  // The new agents take their folder and workspace from one that is there already, so they appear
  // among its tabs.
  const { cwd, workspaceId } = agents.all
    .map(({ snapshot }) => snapshot)
    .find((agent) => agent.cwd.endsWith("newer-node"))!;
  const created: Agent[] = [];
  while (created.length < count)
    created.push(await agents.create({ id: newId(), config: { provider: "scripted", cwd }, workspaceId }));
  return created;
}

async function fourPanes(): Promise<Row> {
  const { daemon, page, close } = await openDemoPage();
  await page.addInitScript(findLayoutStore);
  await page.addInitScript(followModules);
  await page.goto(`http://127.0.0.1:${daemon.port}`);
  // One more than there are panes, so the fifth streams without being shown by the split.
  const agents = await createAgents(daemon, 5);
  await page.getByRole("button", { name: /^newer-node/ }).click();
  // Counted from zero, so this waits until there are six tabs; the layout is searched for the
  // agents' ids after that.
  await page.getByRole("tab").nth(5).waitFor();
  const ids = agents.map(({ snapshot }) => snapshot.id);
  await page.evaluate(showFourPanes, ids);
  const message = page.getByRole("textbox", { name: "Message agent..." }).filter({ visible: true });
  // The fourth visible message field shows that all four panes are drawn.
  await message.nth(3).waitFor();
  for (const agent of agents) beginTurn(agent);
  await speak(agents, roundMs);
  await page.evaluate(watchKeys);

  const time = async (field: Locator) => mean(await traceKeys(page, () => typeInto(page, field)));
  const ratios: number[] = [];
  for (let round = 0; round < rounds; round += 1) {
    // An object, so that the loop below sees the change made after the typing.
    const keys = { areOver: false };
    // Runs beside the typing. The flag is looked at only between rounds of three seconds, so words
    // go on for a while after it is set.
    const speaking = (async () => {
      // A busy machine takes longer for the keys, and none may come after the last word.
      while (!keys.areOver) await speak(agents, roundMs);
    })();
    await wait(500);
    const whileStreaming = await time(message.first());
    keys.areOver = true;
    // The plain field is to be timed in silence, so the last words have to be out, and the second
    // after that lets the page settle.
    await speaking;
    await wait(1000);
    ratios.push(whileStreaming / (await time(page.locator("#plain"))));
  }
  await close();
  return {
    name: "work from key to paint: a message beside four panes and five streams, over a plain text field in silence",
    figure: median(ratios),
    bound: 2,
  };
}

/** What streamed words cost the page. */
export const streaming = async (): Promise<Row[]> => [await oneStream(), await fourPanes()];
