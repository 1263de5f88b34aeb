import type { Page } from "playwright-core";
import { appTest } from "./page-test.ts";

const list = (page: Page) => page.getByRole("navigation", { name: "Settings" });
const choosePage = (page: Page, name: string) => list(page).getByRole("button", { name, exact: true }).click();

appTest(
  "in a wide window the settings are one step, their list stays, and a choice counts in what is open behind them",
  async ({ page, address, expect }) => {
    await page.emulateMedia({ colorScheme: "light" });
    await page.goto(address);
    await page.getByRole("button", { name: /^handbook/ }).click();
    const message = page.getByText(/^That is all of it\./);
    const look = () =>
      message.evaluate((text) => {
        const { fontSize, color } = getComputedStyle(text);
        return { fontSize, isLight: /^rgb\(2\d\d/.test(color) };
      });
    expect(await look()).toEqual({ fontSize: "15px", isLight: false });

    await page.keyboard.press("Control+,");
    const first = await list(page).elementHandle();
    await choosePage(page, "Appearance");
    await page.getByRole("button", { name: /^Theme:/ }).click();
    await page.getByRole("menuitemcheckbox", { name: "Midnight" }).click();
    const size = page.getByRole("textbox", { name: "Message size" });
    await size.click();
    await page.keyboard.type("1a9");
    expect(await size.inputValue()).toBe("19");
    for (const name of ["General", "Diagnostics", "About", "Host", "Agents"]) {
      await choosePage(page, name);
      await page.getByRole("heading", { name, exact: true, level: 1 }).waitFor();
    }
    expect(await list(page).evaluate((now, then) => now === then, first)).toBe(true);
    expect(await page.evaluate(() => document.activeElement?.textContent)).toBe("Agents");

    await page.goBack();
    await message.waitFor();
    expect(await look()).toEqual({ fontSize: "19px", isLight: true });
  },
);

appTest("in a narrow window one goes back page by page, also after a reload", async ({ page, address }) => {
  const title = (name: string) => page.getByRole("heading", { name, exact: true }).first().waitFor();
  await page.setViewportSize({ width: 390, height: 800 });
  await page.goto(`${address}/settings`);
  await choosePage(page, "About");
  await title("About");
  await page.reload();
  await title("About");
  await page.goBack();
  await choosePage(page, "Appearance");
  await title("Appearance");
  await page.getByRole("button", { name: "Back", exact: true }).click();
  await list(page).waitFor();
  await page.getByRole("button", { name: "Back", exact: true }).click();
  await page.waitForURL(/open-project/);
});
