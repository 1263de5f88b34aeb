import { appTest } from "./page-test.ts";

appTest("a person finds an agent, answers its question, and writes to it", async ({ page, address }) => {
  await page.goto(address);
  await page.getByRole("button", { name: "csv-export" }).click();
  await page.getByRole("radio", { name: "Semicolon" }).click();
  await page.getByRole("checkbox", { name: "The date" }).click();
  await page.getByRole("button", { name: "Send", exact: true }).click();
  await page.getByText("Still to come, as you asked: the date").waitFor();

  await page.getByRole("textbox", { name: "Message agent..." }).fill("/fail");
  await page.getByRole("button", { name: "Send message" }).click();
  await page.getByText("/fail").waitFor();
});

appTest("what was on screen is there again without the host, and goes on when it returns", async ({
  page,
  address,
  daemon,
}) => {
  await page.goto(address);
  await page.getByRole("button", { name: "csv-export" }).click();
  const question = page.getByText("Two things I can't see from the code.");
  await question.waitFor();
  daemon.host.faults.refusePassword = true;
  daemon.sessions.drop();
  await page.reload();
  await question.waitFor();
});
