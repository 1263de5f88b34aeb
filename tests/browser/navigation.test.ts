import { appTest } from "./page-test.ts";

appTest(
  "each workspace is there once, however often one comes back; no address is a dead end",
  async ({ page, address }) => {
    const title = (name: string) => page.getByRole("heading", { name, exact: true });
    await page.goto(address);
    for (const name of ["main", "handbook", "main"]) {
      await page.getByRole("button", { name: new RegExp(`^${name}`) }).click();
      await title(name).waitFor();
    }
    const main = page.url();
    await page.goBack();
    await title("handbook").waitFor();
    await page.goForward();
    await title("main").waitFor();
    await page.waitForFunction(() => document.querySelectorAll('[data-testid^="workspace-deck-entry-"]').length === 2);

    for (const path of ["/nowhere", `${new URL(main).pathname}%2F`]) {
      await page.goto(address + path);
      await page.waitForURL(main);
    }
  },
);
