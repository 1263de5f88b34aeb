import { appTest } from "./page-test.ts";

appTest(
  "each workspace is there once, however often one comes back; no address is a dead end",
  async ({ page, address }) => {
    const title = (name: string) => page.getByRole("heading", { name, exact: true });
    const visit = async (...names: string[]) => {
      for (const name of names) {
        await page.getByRole("button", { name: new RegExp(`(^|, )${name}`) }).click();
        await title(name).waitFor();
      }
    };
    await page.goto(address);
    await visit("main", "handbook", "main");
    const main = page.url();
    await page.goBack();
    await title("handbook").waitFor();
    await page.goForward();
    await title("main").waitFor();
    await page.waitForFunction(() => document.querySelectorAll('[data-testid^="workspace-deck-entry-"]').length === 2);

    // What is open already costs nothing, however often it is opened.
    await visit("handbook", "main");
    const before = await page.evaluate(() => document.querySelectorAll("*").length);
    await visit("handbook", "main", "handbook", "main");
    await page.waitForFunction((most) => document.querySelectorAll("*").length <= most, before);

    // On a new device the daemon that serves the page is not known when the address is first looked at.
    await page.evaluate(() => localStorage.clear());
    await page.goto(main);
    await title("main").waitFor();

    for (const path of ["/nowhere", `${new URL(main).pathname}%2F`]) {
      await page.goto(address + path);
      await page.waitForURL(main);
    }
  },
);

appTest("a screen whose code does not come is waited for, and nothing else is lost", async ({ browser, address }) => {
  const context = await browser.newContext();
  const page = await context.newPage();
  await page.goto(address);
  const history = page.getByRole("button", { name: "History" });
  await history.waitFor();
  await page.route("**/*.js", (route) => route.abort());
  await history.click();
  await page.getByText("This page could not be loaded").waitFor();
  await page.unroute("**/*.js");
  await page.getByRole("heading", { name: "History" }).waitFor();
  await context.close();
});
