import { setTimeout as wait } from "node:timers/promises";
import type { Locator, Page } from "playwright-core";
import type { Daemon } from "../daemon/daemon.ts";
import { newId } from "../src/base/random.ts";
import { openDemoPage } from "./demo-page.ts";
import type { Row } from "./row.ts";

const KEYS_A_ROUND = 20;
const ROUNDS = 8;

/** Notes the time from each key to the paint that shows its letter, and adds a field that has nothing to do with the app. */
export function watchKeys(): void {
  const times: number[] = [];
  Object.assign(globalThis, { times });
  document.addEventListener(
    "keydown",
    ({ timeStamp: start }) =>
      requestAnimationFrame(() => setTimeout(() => times.push(performance.measure("key", { start }).duration))),
    true,
  );
  const field = Object.assign(document.createElement("textarea"), { id: "plain" });
  Object.assign(field.style, { position: "fixed", top: "0", right: "0", zIndex: "9999" });
  document.body.append(field);
}

async function streamFrom(daemon: Daemon, count: number): Promise<void> {
  const { agents } = daemon.host.world;
  const { cwd, workspaceId } = agents.all
    .map(({ snapshot }) => snapshot)
    .find((agent) => agent.cwd.endsWith("newer-node"))!;
  for (let index = 0; index < count; index += 1) {
    const agent = await agents.create({ id: newId(), config: { provider: "scripted", cwd }, workspaceId });
    void agent.prompt({ text: "/handbook", messageId: newId() });
  }
}

export async function typeInto(page: Page, field: Locator): Promise<number[]> {
  await field.focus();
  await page.evaluate("times.length = 0");
  // At an even pace all of them would fall right before the streams' own beat, or all right behind it.
  for (let key = 0; key < KEYS_A_ROUND; key += 1) {
    await page.keyboard.press("x");
    await wait(30 + ((key * 37) % 50));
  }
  await page.waitForFunction(`times.length === ${KEYS_A_ROUND}`);
  return page.evaluate<number[]>("[...times]");
}

export const mean = (times: readonly number[]) => times.reduce((sum, time) => sum + time, 0) / times.length;

/** How long a letter takes to the screen while five agents stream, one of them into the conversation above. */
export async function typing(): Promise<Row[]> {
  const { daemon, page, close } = await openDemoPage({ speed: 1 });
  await page.goto(`http://127.0.0.1:${daemon.port}`);
  await streamFrom(daemon, 5);
  await page.getByRole("button", { name: /^newer-node/ }).click();
  await page.getByRole("tab").last().click();
  const message = page.getByRole("textbox", { name: "Message agent..." }).filter({ visible: true });
  await message.waitFor();
  await page.evaluate(watchKeys);

  const times: Record<"message" | "plain", number[]> = { message: [], plain: [] };
  // By turns, so that both meet the same streams and the same busy machine.
  for (let round = 0; round < ROUNDS; round += 1) {
    times.message.push(...(await typeInto(page, message)));
    times.plain.push(...(await typeInto(page, page.locator("#plain"))));
  }
  await close();
  return [
    {
      name: "from key to paint while five agents stream: a message over a plain text field",
      figure: mean(times.message) / mean(times.plain),
      bound: 1.5,
    },
  ];
}
