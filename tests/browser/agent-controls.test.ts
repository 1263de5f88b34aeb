/*
 * Works the model, mode and profile controls in a real browser. The first test chooses by
 * keyboard, sends a message and reads from the answer what the agent ran on, then makes a profile
 * and picks it. The second uses a gallery page with a very long model list to check that few rows
 * are drawn and that the keyboard starts from the chosen one.
 */
import { appTest, galleryTest } from "./page-test.ts";

appTest("an agent runs on what is chosen below its field, or in a profile", async ({ page, address, expect }) => {
  await page.setViewportSize({ width: 1280, height: 800 });
  await page.goto(address);
  await page.getByRole("button", { name: /^handbook/ }).click();
  await page.mouse.move(900, 10); // The row's tooltip would cover the answer.
  const model = page.getByTestId("combined-model-selector");
  const field = page.getByRole("textbox", { name: "Message agent..." });
  // The scripted agent reports its settings in its thinking, which has to be opened first. Taking
  // the last match reads the newest answer.
  const runsOn = async (words: string) => {
    await page.getByText("I play scripts in place of a model").last().waitFor();
    await page.getByText("Thinking", { exact: true }).last().click();
    await page.getByText(words).last().waitFor();
  };
  await expect.poll(() => model.textContent()).toBe("Steady");

  // By the keyboard alone.
  await model.focus();
  await page.keyboard.press("Enter");
  await page.keyboard.type("deep");
  await page.keyboard.press("Enter");
  await expect.poll(() => model.textContent()).toBe("Deep");
  // Choosing must hand the focus back to the message field, since the keys below are sent to
  // whatever has it.
  await expect.poll(() => field.evaluate((it) => it === document.activeElement)).toBe(true);
  await page.keyboard.press("Shift+Tab");
  await expect.poll(() => page.getByTestId("mode-control").textContent()).toBe("Full access");
  await page.keyboard.type("Hello");
  await page.keyboard.press("Enter");
  await runsOn("model deep · thinking high · mode Full access");

  await model.click();
  await page.getByTestId("model-row-scripted-swift").hover();
  await page.getByTestId("model-create-profile-scripted-swift").click();
  await page.getByTestId("agent-profile-mode-trigger").click();
  await page.getByTestId("agent-profile-mode-option-plan").click();
  await page.getByTestId("agent-profile-save-button").click();
  // The dialog has to be gone before the selector can be clicked again.
  await page.getByTestId("agent-profile-edit-modal").waitFor({ state: "detached" });
  await model.click();
  // The new profile's id isn't known here, so the row is found by its prefix. The click would fail
  // if there were more than one such row.
  await page.locator('[data-testid^="model-profile-row-"]').click();
  // The profile brings both its mode and its model, in place of "Full access" and "Deep" from
  // before.
  await expect.poll(() => page.getByTestId("mode-control").textContent()).toBe("Plan");
  await expect.poll(() => model.textContent()).toBe("Swift");
});

galleryTest(
  "of 500 models only those in sight are drawn, from the chosen one on",
  async ({ page, address, expect }) => {
    await page.setViewportSize({ width: 1280, height: 800 });
    await page.goto(`${address}/agent-controls`);
    const trigger = page.getByTestId("combined-model-selector").first();
    const rows = page.locator('[data-testid^="model-row-"]');
    await trigger.click();
    await page.keyboard.type("model 499");
    await page.keyboard.press("Enter");
    await expect.poll(() => trigger.textContent()).toBe("Model 499");
    // No rows means that the list has closed, so the rows counted further down belong to the
    // second opening.
    await expect.poll(() => rows.count()).toBe(0);
    await trigger.click();
    await page.getByTestId("model-provider-many").click();
    await page.getByTestId("model-row-many-model-499").waitFor();
    // Waiting for row 499 first shows that the list opened at the chosen model; the bound then
    // shows that the rest weren't drawn along with it.
    expect(await rows.count()).toBeLessThan(60);
    // Twenty steps up from 499 end at 479. A list that began at its top would end elsewhere.
    for (let presses = 0; presses < 20; presses += 1) await page.keyboard.press("ArrowUp");
    await page.keyboard.press("Enter");
    await expect.poll(() => trigger.textContent()).toBe("Model 479");
  },
);
