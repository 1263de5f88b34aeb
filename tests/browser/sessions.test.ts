/*
 * Follows a search through the history of sessions: typing, marked finds, a lost line, no finds,
 * and opening an archived session. A fault that refuses nothing serves as a listener for the
 * requests. At the end the host stays away, and the page must say so without speaking of a field
 * that isn't there.
 */
import { appTest } from "./page-test.ts";

appTest(
  "quick typing asks once, all that was found is marked, and a press opens it",
  async ({ page, address, daemon, expect }) => {
    const asked: (string | undefined)[] = [];
    daemon.host.faults.beforeRequest = (message) => {
      if (message.type === "fetch_agent_history_request") asked.push(message.search);
      return undefined;
    };
    await page.goto(address);
    await page.getByTestId("sidebar-sessions").click();
    const rows = page.getByTestId(/^session-row-/);
    await rows.first().waitFor();
    await page.getByPlaceholder("Search history").pressSequentially("fix parser");
    // Of the first list, rows without a mark would still be there.
    await expect.poll(() => rows.filter({ hasNotText: /fix|parser/i }).count()).toBe(0);
    // One request for the first list, without a search, and one for all ten letters. A request for
    // each key would make the list longer.
    expect(asked).toEqual([undefined, "fix parser"]);
    const found = await rows.count();
    expect(found).toBeGreaterThan(0);
    // A mark is an element whose whole text is the word, so every row found must have one.
    expect(await rows.filter({ has: page.getByText("parser", { exact: true }) }).count()).toBe(found);

    const field = page.getByPlaceholder("Search history");
    daemon.sessions.drop();
    await field.pressSequentially("s");
    // Read at once, without polling: typing goes on and the old finds stay while the line is down.
    expect([await field.inputValue(), await rows.count()]).toEqual(["fix parsers", found]);

    await field.fill("no such thing");
    await page.getByText("No sessions match").waitFor();
    await page.getByRole("button", { name: "Clear search" }).last().click();
    await rows.first().waitFor();
    expect(await field.inputValue()).toBe("");
    await rows.filter({ hasText: "Archived" }).first().click();
    await page.getByText("This agent is archived").waitFor();

    // There is no field whose text could stay.
    daemon.host.faults.stalled = true;
    // Dropped after the host is stalled, or the page could be connected again before it says that
    // it is offline.
    daemon.sessions.drop();
    const shown = (text: RegExp) => page.getByText(text).filter({ visible: true });
    await shown(/ is offline$/).waitFor();
    expect(await shown(/^What you type/).count()).toBe(0);

    // A workspace in which nothing is open says it as well.
    await page.getByRole("button", { name: "trips" }).last().click();
    await page
      .getByTestId("workspace-new-tab-panel")
      .getByText(/ is offline$/)
      .waitFor();
  },
);
