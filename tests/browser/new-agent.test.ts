import type { Page } from "playwright-core";
import type { Daemon } from "../../daemon/daemon.ts";
import { appTest } from "./page-test.ts";

const getField = (page: Page) => page.getByRole("textbox", { name: "Message agent..." }).filter({ visible: true });

async function openDraft(page: Page, address: string): Promise<void> {
  await page.goto(address);
  await page.getByRole("button", { name: /^newer-node/ }).click();
  await page.getByRole("button", { name: "New tab" }).click();
  await page.getByRole("menuitem", { name: /^Agent/ }).click();
  await page.getByRole("tab", { name: "New agent" }).waitFor();
  await page.getByRole("button", { name: "Model: Select model" }).click();
  await page.getByRole("button", { name: "Scripted" }).click();
  await page.getByRole("button", { name: "Steady", exact: true }).click();
}

const findAgentsTold = ({ host }: Daemon, text: string) =>
  host.world.agents.all.filter(({ timeline }) =>
    timeline.rows.some(({ item }) => item.type === "user_message" && item.text === text),
  );
const isCreation = ({ type }: { type: string }) => type === "agent.create.request";

/** Notes whatever changes from one frame to the next of the first message, of the field and of the buttons below it. */
async function watchFrames(page: Page, text: string): Promise<() => Promise<string[]>> {
  await page.evaluate((said) => {
    const frames: string[] = [];
    Object.assign(globalThis, { frames });
    function look() {
      const isSaid = document.body.textContent.includes(said);
      const watched = '[data-testid="user-message"], textarea, [aria-label^="Model: "]';
      const seen = [...document.querySelectorAll<HTMLElement>(watched)]
        .filter((element) => isSaid && element.checkVisibility())
        .map((element) => `${element.localName} at ${Math.round(element.getBoundingClientRect().top)}`);
      const frame = seen.join();
      if (frame !== frames.at(-1)) frames.push(frame);
      requestAnimationFrame(look);
    }
    look();
  }, text);
  return () => page.evaluate(() => (globalThis as unknown as { frames: string[] }).frames);
}

appTest(
  "from its first message to its first word, an agent has one screen, though the answer is lost",
  async ({ page, daemon, address, expect }) => {
    await page.setViewportSize({ width: 1280, height: 900 }); // There is room for the whole answer.
    await openDraft(page, address);
    let isLost = false;
    daemon.host.faults.beforeAnswer = (request) => {
      if (!isCreation(request) || isLost) return;
      isLost = true;
      daemon.sessions.drop();
    };
    const text = "What is in this folder?";
    const readFrames = await watchFrames(page, text);
    await getField(page).fill(text);
    await page.keyboard.press("Enter");
    const next = "And what is typed while the agent is made?";
    await page.keyboard.type(next, { delay: 5 });
    await page.getByText("I play scripts in place of a model").last().waitFor();
    expect(await getField(page).inputValue()).toBe(next);
    await expect.poll(() => getField(page).evaluate((field) => field === document.activeElement)).toBe(true);

    // Frames are empty until the page shows the message. While that is typed it does not count, since the text in a
    // field is no part of the page's text. Once it is shown, the picture must not change any more.
    expect(await readFrames()).toEqual(["", expect.stringMatching(/^div at \d+,textarea at \d+,button at \d+$/)]);
    expect([isLost, findAgentsTold(daemon, text).length]).toEqual([true, 1]);
    expect(await page.getByRole("tab").count()).toBe(2);
  },
);

appTest("a first message outlives a reload, whatever becomes of it", async ({ page, daemon, address, expect }) => {
  await openDraft(page, address);
  const send = async (text: string, request: Promise<void>) => {
    daemon.host.faults.beforeRequest = (message) => (isCreation(message) ? request : undefined);
    await getField(page).fill(text);
    await page.keyboard.press("Enter");
    await page.getByTestId("user-message").getByText(text).waitFor();
  };
  const never = new Promise<void>(() => {});
  await send("Never arrives", never);
  await page.reload();
  await page.getByRole("alert").getByText("The connection was lost before the message arrived").waitFor();
  await expect.poll(() => getField(page).inputValue()).toBe("Never arrives");
  expect(findAgentsTold(daemon, "Never arrives")).toEqual([]);

  const arrival = Promise.withResolvers<void>();
  await send("Arrives late", arrival.promise);
  arrival.resolve();
  await expect.poll(() => findAgentsTold(daemon, "Arrives late").length).toBe(1);
  await page.reload();
  await page.getByRole("tab", { name: "Arrives late" }).waitFor();
  await expect.poll(() => page.getByTestId("user-message").count()).toBe(1);
  await expect.poll(() => getField(page).inputValue()).toBe("");
  const findKept = () => page.evaluate(() => Object.keys(localStorage).filter((key) => key.includes("creation")));
  await expect.poll(findKept).toEqual([]);
});
