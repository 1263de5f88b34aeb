/*
 * Tests the page of schedules from both sides: what the page shows, and what the host's world
 * holds. The helpers at the top fill the form, find rows and hold requests back, so that a test
 * can look at the page while the host has yet to act. The three tests cover making a schedule,
 * failures of a run and of a save, and the menu of a row.
 */
import { createDeferred } from "../../src/base/deferred.ts";
import type { Daemon } from "../../daemon/daemon.ts";
import type { Page } from "playwright-core";
import { appTest } from "./page-test.ts";

/**
 * Asks the host and not the page. It gives a list, so that a schedule made twice shows up as two.
 */
const named = (daemon: Daemon, prompt: string) =>
  daemon.host.world.schedules.summaries.filter((schedule) => schedule.prompt === prompt);

/** Has the host wait with its requests of one kind until they are let go. */
function hold({ host }: Daemon, type: string) {
  // Once let go, the gate stays open: later requests of this kind wait on a settled promise and
  // pass at once. That is why the first test can make its second schedule without clearing the
  // fault.
  const gate = createDeferred();
  host.faults.beforeRequest = (message) => (message.type === type ? gate.promise : undefined);
  return gate.resolve;
}

/**
 * Serves the project, the provider and the model alike. The exact match keeps a longer name that
 * contains this one from being taken.
 */
const pick = (page: Page, name: string) =>
  page.getByTestId("combobox-desktop-container").getByText(name, { exact: true }).click();

async function fillForm(page: Page, prompt: string): Promise<void> {
  await page.getByRole("button", { name: "New schedule" }).click();
  await page.getByTestId("schedule-prompt").fill(prompt);
  await page.getByTestId("schedule-project").click();
  await pick(page, "supper");
}

/**
 * These schedules are given no title, and their prompt stands in its place.
 */
const rowOf = (page: Page, title: string) => page.getByRole("button", { name: `Edit schedule ${title}` });
const submitOf = (page: Page) => page.getByTestId("schedule-form-submit");

appTest(
  "three presses on a slow host make one schedule, and the next one takes a project and a prompt",
  async ({ page, address, daemon, expect }) => {
    await page.goto(`${address}/schedules`);
    await fillForm(page, "Count the receipts");
    await page.getByTestId("combined-model-selector").click();
    await pick(page, "Scripted");
    await pick(page, "Deep");
    // Must be in place before the presses, so that all three fall into the time in which the host
    // has not answered.
    const letGo = hold(daemon, "schedule/create");
    await submitOf(page).click({ clickCount: 3, delay: 0 });
    letGo();
    await rowOf(page, "Count the receipts").waitFor();
    await submitOf(page).waitFor({ state: "hidden" });
    // An array must match in length too, so this also proves that there is one schedule. The model
    // shows that the choice reached the host.
    expect(named(daemon, "Count the receipts")).toMatchObject([{ target: { config: { model: expect.any(String) } } }]);

    // No model is picked this time.
    await fillForm(page, "Look again");
    await submitOf(page).click();
    await rowOf(page, "Look again").waitFor();
    expect(named(daemon, "Look again")).toHaveLength(1);
  },
);

appTest(
  "a failed run says so in its row, and what a host refuses stays in the form",
  async ({ page, address, daemon, expect }) => {
    const { schedules } = daemon.host.world;
    const config = { provider: "scripted", cwd: "/nowhere" };
    const cadence = { type: "every" as const, everyMs: 3_600_000 };
    // Made in the host directly, with a folder that isn't there, so that its run fails. The
    // cadence is one hour, 3,600,000 ms.
    const failing = schedules.create({ prompt: "Fail", cadence, target: { type: "new-agent", config } });
    // The failure is wanted. Caught here, it can't end the test, and the page has to report it.
    await schedules.runOnce(failing.summary.id).catch(() => {});
    await page.goto(`${address}/schedules`);
    await page.getByText(/^Last run failed: .*\/nowhere/).waitFor();
    await page.getByRole("button", { name: "Edit schedule Look after the receipts" }).click();
    await page.getByTestId("schedule-prompt").fill("Something else");
    daemon.host.faults.beforeRequest = ({ type }) => {
      if (type === "schedule/update") throw new Error("The disk is full.");
    };
    await submitOf(page).click();
    await page.getByText("The disk is full.").waitFor();
    expect(await page.getByTestId("schedule-prompt").inputValue()).toBe("Something else");
    // With the fault gone, the same form is sent again without being filled in anew.
    daemon.host.faults = {};
    await submitOf(page).click();
    await submitOf(page).waitFor({ state: "hidden" });
    expect(named(daemon, "Something else")).toHaveLength(1);
  },
);

appTest(
  "a row's menu opens no form, and a deleted row is gone before the host has answered",
  async ({ page, address, daemon, expect }) => {
    await page.goto(`${address}/schedules`);
    const row = rowOf(page, "What is not committed yet?");
    // From the row, Tab leads to the button of its menu. Enter there must not reach the row, which
    // would open the form.
    await row.focus();
    await page.keyboard.press("Tab");
    await page.keyboard.press("Enter");
    await page.getByRole("menuitem", { name: "Pause schedule" }).click();
    await expect.poll(() => named(daemon, "What is not committed yet?")[0]?.status).toBe("paused");
    expect(await page.getByTestId("schedule-form").count()).toBe(0);

    const letGo = hold(daemon, "schedule/delete");
    // Has to listen before the click, since Playwright dismisses a dialog nobody listens for, and
    // the schedule would stay.
    page.once("dialog", (dialog) => void dialog.accept());
    await row.focus();
    await page.keyboard.press("Tab");
    await page.keyboard.press("Enter");
    await page.getByRole("menuitem", { name: "Delete schedule" }).click();
    await row.waitFor({ state: "detached" });
    // The host still has the schedule, so the page took the row away on its own.
    expect(named(daemon, "What is not committed yet?")).toHaveLength(1);
    letGo();
    await expect.poll(() => named(daemon, "What is not committed yet?")).toEqual([]);
    await page.getByRole("button", { name: "Ended" }).click();
    await page.getByText("Target gone").waitFor();
    await page.getByText("Expired").waitFor();
    // Deleted is not ended: the row must not turn up in this list either.
    expect(await row.count()).toBe(0);
  },
);
