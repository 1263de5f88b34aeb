/*
 * Drives an agent's answer in a real browser and checks that copying a selection yields its
 * markdown source, not the text as shown. The helper sets the selection by script, presses the
 * copy keys and reads the clipboard back, so the app's own copy handling runs in between. The test
 * has to grant clipboard access first and wait for the answer's last sentence.
 */
import type { Page } from "playwright-core";
import { appTest } from "./page-test.ts";

/** Selects from one text on the page to another, and copies that. */
async function copy(page: Page, from: string, to: string): Promise<string> {
  await page.evaluate(
    (ends) => {
      // Takes the first text node in document order that contains the text. Each end must
      // therefore lie within a single node, and must hold no double quote, which would end the
      // XPath string early.
      const [first, last] = ends.map(
        (text) => document.evaluate(`//text()[contains(., "${text}")]`, document.body, null, 9).singleNodeValue as Text,
      );
      getSelection()!.setBaseAndExtent(
        first!,
        first!.data.indexOf(ends[0]!),
        last!,
        last!.data.indexOf(ends[1]!) + ends[1]!.length,
      );
    },
    [from, to],
  );
  await page.keyboard.press("Control+C");
  return page.evaluate(() => navigator.clipboard.readText());
}

appTest("what is selected in an answer is copied as its markdown", async ({ page, address, expect }) => {
  await page.context().grantPermissions(["clipboard-read", "clipboard-write"]);
  await page.goto(address);
  await page.getByRole("button", { name: /^newer-node/ }).click();
  await page.getByRole("textbox", { name: "Message agent..." }).fill("/handbook ");
  await page.keyboard.press("Enter");
  await page.getByText("That is all of it.").waitFor();

  // The selection starts inside the second item's text, yet its number is copied too, and the code
  // block keeps the indentation that ties it to the item.
  await expect.poll(() => copy(page, "Split something", "A receipt")).toBe(`2. Split something:

   \`\`\`sh
   node src/supper.js 64.50 Ana Ben Cleo
   \`\`\`
3. Run the tests with \`npm test\`.

What you need to know before you change anything:

- Amounts are **whole cents**.
  - \`parseAmount\` makes them,
  - \`formatAmount\` takes them apart again,
    - and nothing in between divides without saying who gets the rest.
- A receipt`);
  // The pipe inside a cell has to come back escaped, or it would split the cell.
  expect(await copy(page, "A table with a bit", "as Priya")).toBe(`A table with a bit of everything:

| What | Where | Since | Lines |
| :-- | :-: | --: | --- |
| Splitting | \`src/split.js\` | 0.1 | 6 |
| Receipts | \`src/receipt.js:11\` | 0.1 | 29 |
| A \\| in a cell | nowhere | never | **0** |

> Quotes can hold quotes,
> 
> > as Priya`);
  // A part of a line of code is no markup.
  expect(await copy(page, "Ana Ben Cleo", "Ana Ben Cleo")).toBe("Ana Ben Cleo");
});
