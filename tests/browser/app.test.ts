import { appTest } from "./page-test.ts";

appTest("the page as served comes up", async ({ page, address }) => {
  await page.goto(address);
  await page.getByText("Ruvak").first().waitFor();
});
