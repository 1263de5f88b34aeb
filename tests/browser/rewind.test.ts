/*
 * Takes a sent message back twice and expects its text in the field again. The first time the host
 * answers, and the field must also have the focus. The second time the answer is held back and the
 * page reloaded, so the text has to come from something that outlives the page.
 */
import { appTest } from "./page-test.ts";

appTest("a person takes a message back, and finds it in the field", async ({ page, daemon, address, expect }) => {
  await page.goto(address);
  await page.getByRole("button", { name: /^handbook/ }).click();
  const field = page.getByRole("textbox", { name: "Message agent..." });
  // While the agent still works on its own, its words push the message out of sight.
  await page
    .getByText(/^Worked for/)
    .last()
    .waitFor();
  await field.fill("Is that all?");
  await page.keyboard.press("Enter");
  const prompt = page.getByTestId("user-message").filter({ hasText: "Is that all?" });
  await page.getByText("I play scripts in place of a model").waitFor();
  // The turn has to be over before the message is taken back, as the button to stop is there while
  // the agent works.
  await page.getByRole("button", { name: "Stop agent" }).waitFor({ state: "hidden" });

  await prompt.getByText("Is that all?").hover();
  await prompt.getByRole("button", { name: "Rewind to here" }).click();
  await page.getByRole("menuitem", { name: "Rewind chat only" }).click();
  await prompt.waitFor({ state: "detached" });
  await page.getByTestId("rewind-menu-content").waitFor({ state: "detached" });
  await expect.poll(() => field.inputValue()).toBe("Is that all?");
  await expect.poll(() => field.evaluate((element) => element === document.activeElement)).toBe(true);

  // Also when the page goes before the host has answered.
  await field.press("Enter");
  await page.getByText("I play scripts in place of a model").waitFor();
  await page.getByRole("button", { name: "Stop agent" }).waitFor({ state: "hidden" });
  // Holds back the answer to a rewind and nothing else, so the reload below still gets what it
  // asks for.
  daemon.host.faults = {
    beforeAnswer: ({ type }) => (type === "agent.rewind.request" ? new Promise(() => {}) : undefined),
  };
  await prompt.getByText("Is that all?").hover();
  await prompt.getByRole("button", { name: "Rewind to here" }).click();
  await page.getByRole("menuitem", { name: "Rewind chat only" }).click();
  // The message leaves the page although no answer has come.
  await prompt.waitFor({ state: "detached" });
  await page.reload();
  await expect.poll(() => field.inputValue()).toBe("Is that all?");
});
