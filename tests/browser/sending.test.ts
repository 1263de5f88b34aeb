import { appTest } from "./page-test.ts";

appTest("a message on its way outlives a reload, and arrives once", async ({ page, daemon, address, expect }) => {
  await page.goto(address);
  await page.getByRole("button", { name: /^newer-node/ }).click();
  const never = new Promise<void>(() => {});
  daemon.host.faults = {
    beforeRequest: ({ type }) => (type === "send_agent_message_request" ? never : undefined),
  };
  await page.getByRole("textbox", { name: "Message agent..." }).fill("Still there?");
  await page.keyboard.press("Enter");
  const message = page.getByTestId("user-message").filter({ hasText: "Still there?" });
  await message.waitFor();
  daemon.host.faults = {};
  await page.reload();

  const readPrompts = () =>
    daemon.host.world.agents.all.flatMap(({ timeline }) =>
      timeline.rows.filter(({ item }) => item.type === "user_message" && item.text === "Still there?"),
    );
  await expect.poll(() => readPrompts().length).toBe(1);
  await expect.poll(() => message.count()).toBe(1);
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain("Still there?");
});
