import type { Locator, Page } from "playwright-core";
import { appTest } from "./page-test.ts";

const panesOf = (page: Page) => page.getByTestId(/^workspace-pane-/).filter({ visible: true });
const tabOf = (page: Page, name: string) => page.getByRole("tab", { name }).filter({ visible: true });
const workspaceRow = (page: Page, name: string) => page.getByRole("button", { name: new RegExp(`(^|, )${name}(,|$)`) });

/** The tabs of each pane, the panes from left to right. */
const readPanes = (page: Page) =>
  panesOf(page).evaluateAll((panes) =>
    panes
      .toSorted((one, other) => one.getBoundingClientRect().x - other.getBoundingClientRect().x)
      .map((pane) => {
        const tabs = [...pane.querySelectorAll("[data-testid=workspace-tabs-row] [role=tab]")];
        return tabs
          .map((tab) => tab.getAttribute("aria-label")!.split(" ")[0]!)
          .toSorted((one, other) => one.localeCompare(other));
      }),
  );

/** To a place within something, in shares of its size. */
async function dragTab(page: Page, name: string, onto: Locator, x = 0.5, y = 0.5): Promise<void> {
  const place = (await onto.boundingBox())!;
  // Hovering waits until the tab stands still.
  await tabOf(page, name).hover();
  const tab = (await tabOf(page, name).boundingBox())!;
  await page.mouse.down();
  await page.mouse.move(tab.x + tab.width / 2, tab.y + 100, { steps: 3 });
  await page.mouse.move(place.x + place.width * x, place.y + place.height * y, { steps: 5 });
  await page.mouse.up();
}

appTest(
  "tabs stand beside each other as they were put, close with care, and outlive a restart",
  async ({ page, daemon, address, expect }) => {
    await page.goto(address);
    await workspaceRow(page, "main").click();
    await expect.poll(() => readPanes(page)).toEqual([["Every", "Three", "What"]]);
    await tabOf(page, "What").click();
    const field = page.getByRole("textbox", { name: "Message agent..." }).filter({ visible: true });
    await field.fill("Half a thought");
    await field.evaluate((element) => Object.assign(element, { isMarked: true }));
    const readMarked = () =>
      field.evaluateAll((fields) =>
        fields.flatMap((each) => ("isMarked" in each && each instanceof HTMLTextAreaElement ? each.value : [])),
      );

    // A tab takes its panel along, as it is.
    await dragTab(page, "What", panesOf(page).first(), 0.9);
    await expect.poll(() => readPanes(page)).toEqual([["Every", "Three"], ["What"]]);
    await expect.poll(() => readMarked()).toEqual(["Half a thought"]);

    // While another pane is in use, text can be selected there.
    await tabOf(page, "Three").click();
    const line = (await page.getByText("It is used here:").boundingBox())!;
    const middle = line.y + line.height / 2;
    const readSelection = () => page.evaluate(() => getSelection()!.toString());
    await page.mouse.move(line.x + 2, middle);
    await page.mouse.down();
    await page.mouse.move(line.x + 40, middle, { steps: 3 });
    await page.waitForTimeout(300); // A message field takes the focus within that time.
    await page.mouse.move(line.x + 90, middle, { steps: 3 });
    await page.mouse.up();
    await page.waitForTimeout(300);
    expect(await readSelection()).toContain("is used");

    // Going to another workspace and back asks for nothing and makes nothing anew, once both have what they need.
    const asked: string[] = [];
    daemon.host.faults.beforeAnswer = ({ type }) => void asked.push(type);
    const goAndComeBack = async () => {
      await workspaceRow(page, "csv-export").click();
      await expect.poll(() => readPanes(page)).toEqual([["I'd"]]);
      await workspaceRow(page, "main").click();
      await expect.poll(() => readPanes(page)).toEqual([["Every", "Three"], ["What"]]);
    };
    const findAsked = async () => {
      asked.length = 0;
      // What the first way asks for may come only on the second.
      for (let ways = 0; ways < 2; ways += 1) await goAndComeBack();
      return asked.filter((type) => type !== "client_heartbeat");
    };
    await expect.poll(findAsked, { timeout: 60_000 }).toEqual([]);
    await expect.poll(() => readMarked()).toEqual(["Half a thought"]);

    // By keyboard alone: a terminal, which is not ended unasked.
    await tabOf(page, "Three").focus();
    await page.keyboard.press("ArrowRight");
    await page.keyboard.press("Enter");
    await expect.poll(() => tabOf(page, "Every").getAttribute("aria-selected")).toBe("true");
    await page.keyboard.press("Control+T");
    const choice = page.getByTestId("workspace-new-tab-terminal").filter({ visible: true });
    await choice.waitFor();
    await page.keyboard.press("ArrowDown");
    await expect.poll(() => choice.evaluate((element) => element === document.activeElement)).toBe(true);
    await page.keyboard.press("Enter");
    await expect.poll(() => readPanes(page)).toEqual([["Every", "Terminal", "Three"], ["What"]]);

    // It is the same one in the explorer, and while that is hidden.
    const terminal = page.getByRole("textbox", { name: "Terminal input" });
    await terminal.evaluate((element) => Object.assign(element, { isMarked: true }));
    const explorerToggle = page.getByTestId("workspace-explorer-toggle").filter({ visible: true });
    await explorerToggle.click();
    await dragTab(page, "Terminal", tabOf(page, "Changes"));
    await expect.poll(() => readPanes(page)).toEqual([["Every", "Three"], ["What"]]);
    await explorerToggle.click();
    await explorerToggle.click();
    await tabOf(page, "Terminal").click({ button: "right" });
    await page.getByText("Move to main").click();
    await tabOf(page, "Changes").click({ button: "middle" });
    await tabOf(page, "Changes").waitFor({ state: "detached" });
    await explorerToggle.click();
    await expect.poll(() => readPanes(page)).toEqual([["Every", "Terminal", "Three"], ["What"]]);
    expect(await terminal.evaluate((element) => "isMarked" in element)).toBe(true);

    const questions: string[] = [];
    let isConfirmed = false;
    page.on("dialog", (dialog) => {
      questions.push(dialog.message());
      void (isConfirmed ? dialog.accept() : dialog.dismiss());
    });
    await page.keyboard.press("Alt+Shift+W");
    await expect.poll(() => questions.length).toBe(1);

    await page.reload();
    await expect.poll(() => readPanes(page)).toEqual([["Every", "Terminal", "Three"], ["What"]]);
    isConfirmed = true;
    await tabOf(page, "Terminal").click();
    await page.keyboard.press("Alt+Shift+W");
    await expect.poll(() => readPanes(page)).toEqual([["Every", "Three"], ["What"]]);
    // The focus goes to the tab that is shown now, for the next key.
    await expect.poll(() => page.evaluate(() => document.activeElement !== document.body)).toBe(true);

    // Beside the button that a hovered tab shows, its name can still be pressed.
    const { width } = (await tabOf(page, "What").boundingBox())!;
    await tabOf(page, "What").hover();
    await tabOf(page, "What").click({ position: { x: width - 36, y: 14 } });
    await page.getByRole("button", { name: "Close", exact: true }).filter({ visible: true }).click();
    await expect.poll(() => readPanes(page)).toEqual([["Every", "Three"]]);
    await expect.poll(() => daemon.host.world.terminals.list({})).toEqual([]);

    // Between two sidebars the other controls make room for the workspace's name.
    await page.setViewportSize({ width: 900, height: 700 });
    await page.getByRole("button", { name: "Open Explorer sidebar" }).filter({ visible: true }).click();
    const name = page.getByRole("heading", { name: "main", exact: true }).filter({ visible: true });
    await page.getByRole("button", { name: "Close Explorer sidebar" }).filter({ visible: true }).waitFor();
    await expect.poll(() => name.evaluate((text) => text.scrollWidth <= text.clientWidth)).toBe(true);
  },
);

appTest("a conversation goes on in a new tab, and in a new workspace", async ({ page, daemon, address, expect }) => {
  const { agents, workspaces } = daemon.host.world;
  const countAgents = (name: string) =>
    workspaces.directory.entries
      .filter((workspace) => (workspace.title ?? workspace.name) === name)
      .map(({ id }) => agents.inWorkspace(id).length);
  /** Comes back when what the new agent is told with its first message lies beside the field. */
  const fork = async (where: string) => {
    await page.getByRole("button", { name: "Fork chat from here" }).filter({ visible: true }).last().click();
    await page.getByText(where).click();
    await page.getByTestId("message-input-root").getByText("Previous conversation").filter({ visible: true }).waitFor();
  };
  const message = page.getByRole("textbox", { name: /^Message/ }).filter({ visible: true });
  await page.goto(address);
  await workspaceRow(page, "handbook").click();
  await fork("Fork in a new tab");
  await page.reload();
  await page.getByText("Previous conversation").filter({ visible: true }).waitFor();
  await message.fill("What is missing in it?");
  await message.press("Enter");
  await expect.poll(() => countAgents("handbook")).toEqual([2]);
  await tabOf(page, "What is missing").waitFor();

  await fork("Fork in a new workspace");
  await message.fill("Print it");
  await page.getByRole("button", { name: "Create workspace" }).click();
  await page.getByRole("heading", { name: "Print it", exact: true }).filter({ visible: true }).waitFor();
  await expect.poll(() => countAgents("Print it")).toEqual([1]);
});

appTest(
  "an archived workspace can be had back at its address, and for one of its agents",
  async ({ page, daemon, address, expect }) => {
    await page.goto(address);
    await workspaceRow(page, "csv-export").click();
    await page.waitForURL(/\/workspace\//, { waitUntil: "commit" });
    const { pathname } = new URL(page.url());
    const { agents, workspaces } = daemon.host.world;
    const { id } = workspaces.directory.entries.find(({ name }) => name === "csv-export")!;
    const [agent] = agents.inWorkspace(id);
    page.on("dialog", (dialog) => void dialog.accept());
    await workspaceRow(page, "csv-export").click({ button: "right" });
    await page.getByText("Archive", { exact: true }).click();
    await workspaceRow(page, "csv-export").waitFor({ state: "hidden" });

    await page.goto(`${address}${pathname}`);
    await page.getByRole("button", { name: "Restore" }).waitFor();
    await page.goto(`${address}${pathname}?open=agent:${agent!.id}`);
    await page.getByRole("button", { name: "Restore" }).click();
    await page.getByText("Restoring workspace").waitFor();
    await tabOf(page, "I'd").waitFor();
    await expect.poll(() => agents.get(agent!.id).snapshot.archivedAt ?? null).toBeNull();
  },
);
