/*
 * Counts what the page does for each streamed word, once in a conversation behind another tab and
 * once in the one on screen. Words are recorded straight into the demo daemon's agents, while a
 * mutation observer in the page and the browser's layout counter run along. Both counters cover
 * the whole page, so the two conversations are measured one after the other.
 */
import { setTimeout as wait } from "node:timers/promises";
import { letPageRest, openDemoPage } from "./demo-page.ts";
import type { Row } from "./row.ts";

const words = 40;
/** Faster than anyone reads, and slow enough that each word is drawn. */
const pace = 50;

/** Runs in the page. */
function watchChanges(): void {
  // An object on the global scope, so that later evaluations can read the running count by name.
  const counter = { changes: 0 };
  Object.assign(globalThis, { counter });
  // Adds up the records and not the callbacks, as one callback can deliver many changes.
  new MutationObserver((records) => (counter.changes += records.length)).observe(document.body, {
    childList: true,
    characterData: true,
    subtree: true,
  });
}

/** What the page does for a streamed word: in the conversation that is on screen, and in one behind it. */
export async function unseenWords(): Promise<Row[]> {
  const { daemon, page, close } = await openDemoPage();
  await page.goto(`http://127.0.0.1:${daemon.port}`);
  await page.getByRole("button", { name: /\bmain\b/ }).click();
  const [hidden, shown] = ["Every dinner", "What does"].map((title) =>
    daemon.host.world.agents.all.find(({ snapshot }) => snapshot.title?.startsWith(title))!,
  );
  // The order matters: the tab opened last stays in front, which leaves "Every dinner" loaded but
  // hidden.
  for (const title of [/^Every dinner/, /^What does/]) {
    await page.getByRole("tab", { name: title }).click();
    await page.getByTestId("user-message").filter({ visible: true }).first().waitFor();
    await letPageRest(page, 1000);
  }
  const devtools = await page.context().newCDPSession(page);
  await devtools.send("Performance.enable");
  // The browser's count only grows, so a figure is the difference of two readings.
  const countLayouts = async () => {
    const { metrics } = await devtools.send("Performance.getMetrics");
    return metrics.find(({ name }) => name === "LayoutCount")!.value;
  };
  await page.evaluate(watchChanges);

  /** Layouts of the page and changes in it, for each word. */
  const measure = async (agent: typeof shown) => {
    agent!.change({ status: "running", activeTurn: { turnId: "bench", startedAt: new Date().toISOString() } });
    // The first piece makes the new message and is left to settle before the counters are read, so
    // that only added words count.
    agent!.record({ type: "assistant_message", text: "So ", messageId: "bench" }, "bench");
    await letPageRest(page, 1000);
    const layouts = await countLayouts();
    const changes = await page.evaluate<number>("counter.changes");
    for (let count = 0; count < words; count += 1) {
      agent!.record({ type: "assistant_message", text: "word ", messageId: "bench" }, "bench");
      await wait(pace);
    }
    await letPageRest(page, 300);
    // An average over forty words: 80 layouts give 2, and even a single stray change gives 0.025,
    // which is above a bound of 0.
    const figures = {
      layouts: ((await countLayouts()) - layouts) / words,
      changes: ((await page.evaluate<number>("counter.changes")) - changes) / words,
    };
    agent!.change({ status: "idle", activeTurn: null });
    await letPageRest(page, 500);
    return figures;
  };
  const unseen = await measure(hidden);
  const seen = await measure(shown);
  await close();
  return [
    { name: "a word in a conversation that is not on screen: changes of the page", figure: unseen.changes, bound: 0 },
    { name: "a word in the conversation on screen: layouts of the page", figure: seen.layouts, bound: 4 },
  ];
}
