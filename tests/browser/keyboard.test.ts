/*
 * Uses the app by keys alone, and checks where the focus and the typed letters end up. The tests
 * cover the shortcuts for workspaces, tabs, panels and dialogs, the composition of Japanese text,
 * and tabs that close while somebody types. A key goes to whatever has the focus at that moment,
 * so nearly each press is followed by a wait for its effect before the next one. Where two presses
 * come together, or letters are typed on purpose into a change, that is what is being tested.
 */
import type { Agent } from "../../daemon/world/agents/agent.ts";
import { newId } from "../../src/base/random.ts";
import { appTest } from "./page-test.ts";

appTest("the whole app can be used without a mouse", async ({ page, address, expect }) => {
  const { keyboard } = page;
  const title = (name: string) => page.getByRole("heading", { name, exact: true }).filter({ visible: true });
  const field = page.getByRole("textbox", { name: "Message agent..." }).filter({ visible: true });
  // Compares with the document's active element, which is the field itself and not something
  // around it.
  const isFocused = () => field.evaluate((element) => element === document.activeElement);
  await page.goto(address);
  const row = (name: string) => page.getByRole("button", { name: new RegExp(`(^|, )${name}`) });

  // Held for a moment, the key shows which number leads where.
  await row("csv-export").waitFor();
  await keyboard.down("Alt");
  await page.getByRole("navigation").getByText("2", { exact: true }).waitFor();
  await keyboard.press("Digit2");
  await keyboard.up("Alt");
  await title("csv-export").waitFor();
  // Two quick presses go two workspaces on, whatever is on screen by then.
  await Promise.all([keyboard.press("Alt+BracketRight"), keyboard.press("Alt+BracketRight")]);
  // Two on from csv-export. Had the second press started from the workspace that was still on
  // screen, it would have come only one further.
  await title("newer-node").waitFor();
  await Promise.all([keyboard.press("Alt+BracketRight"), keyboard.press("Alt+BracketRight")]);
  await title("main").waitFor();
  // Arriving in a workspace puts the focus in its message field, without a click.
  await expect.poll(() => isFocused()).toBe(true);

  const tabs = page.getByRole("tab").filter({ visible: true });
  const isSelected = (index: number) => tabs.nth(index).getAttribute("aria-selected");
  // Digits count from one and nth from zero, so the second tab has index 1.
  await keyboard.press("Alt+Shift+Digit2");
  await expect.poll(() => isSelected(1)).toBe("true");
  await keyboard.press("Alt+Shift+BracketLeft");
  await expect.poll(() => isSelected(0)).toBe("true");

  await page.getByRole("button", { name: "Stop agent" }).waitFor();
  // The focus goes to the message field first, and Escape from there stops the running agent.
  await keyboard.press("Control+L");
  await keyboard.press("Escape");
  await page.getByRole("button", { name: "Stop agent" }).waitFor({ state: "hidden" });

  // The list can be hidden by its own key or along with the rest, and Control+B has to bring it
  // back from both.
  for (const hide of ["Control+B", "Control+Shift+F"]) {
    await keyboard.press(hide);
    await row("main").waitFor({ state: "hidden" });
    await keyboard.press("Control+B");
    await row("main").waitFor();
  }

  // Open or not, the explorer is out of sight there as well, and its key brings it.
  const files = page.getByRole("tab", { name: /^Files/ });
  await keyboard.press("Control+E");
  await files.waitFor();
  await keyboard.press("Control+Shift+F");
  await files.waitFor({ state: "hidden" });
  await keyboard.press("Control+E");
  await files.waitFor();
  await keyboard.press("Control+E");
  await files.waitFor({ state: "hidden" });

  // In the field a question mark is one; elsewhere it asks for the list of shortcuts.
  const dialog = page.getByRole("dialog", { name: "Keyboard shortcuts" });
  await keyboard.press("Shift+?");
  await expect.poll(() => field.inputValue()).toBe("?");
  // On a tab the focus is outside any text field, so the same key now means the shortcut.
  await tabs.first().focus();
  await keyboard.press("Shift+?");
  await dialog.waitFor();
  // The list can be searched by the keys themselves. One row is left, with its name and its keys
  // on two lines.
  await keyboard.type("ctrl+l");
  await expect
    .poll(() => dialog.getByTestId(/^shortcut-help-row-/).allInnerTexts())
    .toEqual(["Focus message input\nCtrl+L"]);
  await keyboard.press("Escape");
  await dialog.waitFor({ state: "hidden" });

  const commands = page.getByRole("dialog", { name: "Actions" });
  await keyboard.press("Control+K");
  await commands.waitFor();
  // The same key closes what it has opened, even with the focus inside the dialog.
  await keyboard.press("Control+K");
  await commands.waitFor({ state: "hidden" });
  await keyboard.press("Control+K");
  await keyboard.type("preferences");
  await keyboard.press("Tab");
  await keyboard.press("Enter");
  await page.waitForURL(/settings/);
  // Escape leads out of the settings, back to the workspace from before.
  await keyboard.press("Escape");
  await title("main").waitFor();
});

appTest(
  "the Escape that drops a Japanese word closes no dialog, and typing draws nothing",
  async ({ page, address, expect }) => {
    const { keyboard } = page;
    await page.addInitScript(() => {
      const drawings = { count: 0 };
      // React looks for this hook when it loads and calls onCommitFiberRoot after each commit, so
      // it has to be in place before the page's own scripts.
      const hook = { supportsFiber: true, inject: () => 1, onCommitFiberRoot: () => (drawings.count += 1) };
      Object.assign(globalThis, { __REACT_DEVTOOLS_GLOBAL_HOOK__: hook, drawings });
    });
    await page.goto(address);
    await page.getByRole("button", { name: /^newer-node/ }).click();
    const field = page.getByRole("textbox", { name: "Message agent..." }).filter({ visible: true });
    await expect.poll(() => field.evaluate((element) => element === document.activeElement)).toBe(true);
    await keyboard.type("a");
    // The first letter is typed before counting, as the step from an empty field to a filled one
    // may well draw something.
    const before = await page.evaluate<number>("drawings.count");
    await keyboard.type("b".repeat(100));
    // One drawing for each letter would make at least 100. The room below 20 is for what the page
    // draws meanwhile for other reasons.
    expect(await page.evaluate<number>("drawings.count")).toBeLessThan(before + 20);

    await keyboard.press("Control+K");
    const commands = page.getByRole("dialog", { name: "Actions" });
    await commands.getByRole("textbox").waitFor();
    // Playwright's keyboard can't compose text, so the browser's own protocol has to do it.
    const devTools = await page.context().newCDPSession(page);
    // Two letters of an unfinished word stand in the field, with the cursor behind them. An Escape
    // now belongs to the composition and not to the dialog.
    await devTools.send("Input.imeSetComposition", { text: "にほ", selectionStart: 2, selectionEnd: 2 });
    await keyboard.press("Escape");
    await devTools.send("Input.insertText", { text: "日本" });
    // The text could only arrive because the dialog is still open.
    await expect.poll(() => commands.getByRole("textbox").inputValue()).toBe("日本");
    // Nothing is being composed any more, so this Escape closes the dialog.
    await keyboard.press("Escape");
    await commands.waitFor({ state: "hidden" });
  },
);

appTest(
  "what is typed while a tab goes by itself reaches no other, and is still the draft of its agent",
  async ({ page, daemon, address, expect }) => {
    const { keyboard } = page;
    const { agents, terminals, workspaces } = daemon.host.world;
    const workspace = workspaces.directory.entries.find(({ name }) => name === "newer-node")!;
    const { id: workspaceId, workspaceDirectory: cwd } = workspace;
    const tab = page.getByRole("tab", { selected: true }).filter({ visible: true });
    const field = page.getByRole("textbox", { name: "Message agent..." }).filter({ visible: true });
    const screen = page.locator(".xterm-screen").filter({ visible: true });
    const isFocused = () => field.evaluate((element) => element === document.activeElement);
    // Types into the tab in front, makes it go, and types on once it is gone. The label is read
    // first, because the selected tab is another one afterwards. The line break at the end would
    // send a message, run a command or press a button, wherever it landed.
    async function typeWhile(go: () => unknown): Promise<void> {
      const gone = page.getByRole("tab", { name: (await tab.getAttribute("aria-label"))!, exact: true });
      await keyboard.type("Remove it");
      await go();
      await gone.waitFor({ state: "detached" });
      // A space or Enter would also press whatever has the focus by now.
      await keyboard.type(" and all the rest\n");
    }
    const archive = (agent: Agent) => agents.archive([agent], new Date().toISOString());

    // The tabs of two agents and a shell, each of which takes the place of the one before.
    await page.goto(address);
    await page.getByRole("button", { name: /^newer-node/ }).click();
    await field.waitFor();
    const [first] = agents.inWorkspace(workspaceId);
    const config = { provider: "scripted", cwd, title: "Second" };
    // Made on the host and not through the page, where the new tab then has to turn up by itself.
    const second = await agents.create({ id: newId(), config, workspaceId });
    await page.getByRole("tab", { name: "Second" }).waitFor();
    await keyboard.press("Control+Shift+T");
    await screen.waitFor();
    // Back to the first agent, so that its tab is the one in front when it goes.
    await keyboard.press("Alt+Shift+Digit1");
    await expect.poll(isFocused).toBe(true);

    await typeWhile(() => archive(first!));
    // The second agent's tab has moved up, and its field has none of the letters typed after the
    // change.
    expect([await tab.getAttribute("aria-label"), await field.inputValue()]).toEqual(["Second", ""]);
    // Nor was anything sent to it by the line break.
    expect(second.timeline.rows).toEqual([]);
    await keyboard.press("Control+L");
    await expect.poll(isFocused).toBe(true);
    // Whoever presses the tab in front, or the workspace on screen, wants to go on there.
    for (const place of [tab, page.getByRole("button", { name: /^newer-node/ })]) {
      await place.click();
      await expect.poll(isFocused).toBe(true);
    }

    // "Remove it" goes into the second agent's field while that is still open, and becomes the
    // draft that is looked for at the end.
    await typeWhile(() => archive(second));
    await screen.click();
    // The shell works out the sum. The typed line shows "40 + 2", so a line that starts with 42
    // can only be output.
    await keyboard.type("echo $((40 + 2))\r");
    await expect.poll(() => screen.innerText()).toMatch(/\n42/);
    // What was typed during the change has not reached the shell, not even as an unfinished
    // command.
    expect(await screen.innerText()).not.toContain("rest");
    // A press on the tab in front has to give the focus back to the shell; the second sum, 52,
    // shows that it did.
    await tab.click();
    await keyboard.type("echo $((50 + 2))\r");
    await expect.poll(() => screen.innerText()).toMatch(/\n52/);

    // In the place of the last tab stands a list, whose first row would begin an agent.
    await typeWhile(() => terminals.list({ workspaceId }).map(({ id }) => terminals.kill(id)));
    // Had the line break pressed the first row, an agent's tab would stand here.
    expect(await tab.getAttribute("aria-label")).toBe("New tab");

    await page.goto(`${page.url()}?open=agent:${second.id}`);
    await page.getByRole("button", { name: "Unarchive" }).click();
    // The draft has outlived the archiving, and ends where the tab went: the words typed after
    // that are not in it.
    await expect.poll(() => field.inputValue()).toBe("Remove it");
  },
);
