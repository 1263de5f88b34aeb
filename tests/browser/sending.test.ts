/*
 * Checks that a message or a stop reaches the agent once, whatever happens to the page or the line
 * on the way. Each test disturbs the sending in its own manner: a request without an answer and a
 * reload, a queue seen by two tabs, and a connection dropped under a stop. What arrived is read
 * from the timelines of the host's agents or from the page.
 */
import { appTest } from "./page-test.ts";

appTest("a message on its way outlives a reload, and arrives once", async ({ page, daemon, address, expect }) => {
  await page.goto(address);
  await page.getByRole("button", { name: /^newer-node/ }).click();
  const never = new Promise<void>(() => {});
  // Keeps the message from going any further, while the page already shows it.
  daemon.host.faults = {
    beforeRequest: ({ type }) => (type === "send_agent_message_request" ? never : undefined),
  };
  await page.getByRole("textbox", { name: "Message agent..." }).fill("Still there?");
  await page.keyboard.press("Enter");
  const message = page.getByTestId("user-message").filter({ hasText: "Still there?" });
  await message.waitFor();
  // Before the reload, so that the page's next attempt gets through.
  daemon.host.faults = {};
  await page.reload();

  // Looks through the timelines of all agents, so a copy that went to another one would be counted
  // as well.
  const readPrompts = () =>
    daemon.host.world.agents.all.flatMap(({ timeline }) =>
      timeline.rows.filter(({ item }) => item.type === "user_message" && item.text === "Still there?"),
    );
  await expect.poll(() => readPrompts().length).toBe(1);
  await expect.poll(() => message.count()).toBe(1);
  // What was kept for sending again must be cleared away, or a later load could send it once more.
  await expect.poll(() => page.evaluate(() => JSON.stringify(localStorage))).not.toContain("Still there?");
});

appTest("what waits for its agent waits in every tab, and is sent once", async ({ page, daemon, address, expect }) => {
  const { world } = daemon.host;
  await page.goto(address);
  await page.getByRole("button", { name: /^newer-node/ }).click();
  const field = page.getByRole("textbox", { name: "Message agent..." });
  // Slow enough that the agent is still at work when the second message is queued.
  world.pace.speed = 1;
  await field.fill("The handbook, please");
  await field.press("Enter");
  await page.getByRole("button", { name: "Stop agent" }).waitFor();
  await field.fill("And then?");
  await field.press("ControlOrMeta+Enter");
  const waiting = page.getByTestId("queued-message");
  await waiting.waitFor();
  await page.reload();
  await waiting.waitFor();
  // A tab of the same context shares its storage and also holds the queued message, so both could
  // send it.
  const otherTab = await page.context().newPage();
  await otherTab.goto(page.url());
  await otherTab.getByTestId("queued-message").waitFor();

  world.pace.speed = Infinity;
  // Ending the turn is what lets the queued message go.
  world.agents.all.find(({ snapshot }) => snapshot.title?.includes("upgrade"))!.cancel("Enough");
  const countSent = () =>
    world.agents.all.flatMap(({ timeline }) =>
      timeline.rows.filter(({ item }) => item.type === "user_message" && item.text === "And then?"),
    ).length;
  await expect.poll(countSent, { timeout: 20_000 }).toBe(1);
  for (const tab of [page, otherTab]) await expect.poll(() => tab.getByTestId("queued-message").count()).toBe(0);
  // Counted again after both tabs have dropped the message, in case the second tab sent it a
  // little later.
  expect(countSent()).toBe(1);
});

appTest("a stop whose line is lost reaches the agent once that is back", async ({ page, daemon, address, expect }) => {
  const { host, sessions } = daemon;
  await page.goto(address);
  await page.getByRole("button", { name: /^newer-node/ }).click();
  host.world.pace.speed = 1;
  const field = page.getByRole("textbox", { name: "Message agent..." });
  await field.fill("/handbook ");
  await field.press("Enter");
  const stop = page.getByRole("button", { name: "Stop agent" });
  await stop.waitFor();
  host.faults = {
    beforeRequest({ type }) {
      if (type !== "cancel_agent_request") return;
      // Cleared first, so that just one stop is lost and the next attempt gets through. Then the
      // line is cut, and the error keeps this request from being carried out.
      host.faults = {};
      sessions.drop();
      throw new Error("Never got here");
    },
  };
  await stop.click();
  await page.getByText(/^No word from the host yet/).waitFor();
  await stop.waitFor({ state: "hidden" });
  // The script's last words are missing, so the turn was stopped and didn't simply run to its end.
  expect(await page.getByText("That is all of it.").count()).toBe(0);
});
