import { appTest } from "./page-test.ts";

appTest("a person sees the host's agents, reads a conversation and writes into it", async ({ page, address }) => {
  await page.goto(address);
  await page.getByRole("button", { name: "What does src/settle.js do" }).click();
  await page.getByText("Read completed").first().waitFor();
  await page.getByRole("textbox", { name: "Message" }).fill("/fail");
  await page.getByRole("button", { name: "Send" }).click();
  await page.getByText("You /fail").waitFor();
});
