/*
 * Types a letter into the prompt of a demo schedule and counts how often the fields for project,
 * model and cadence are drawn again, which should be never.
 */
import { countDraws, prepareToCountDraws } from "./count-draws.ts";
import { openDemoPage } from "./demo-page.ts";
import type { Row } from "./row.ts";

/**
 * Picks the direct parent of the marked element, so that draws in what holds a field are seen.
 */
const within = (testId: string) => `:has(> [data-testid="${testId}"])`;
/** What stands around the choices of project, model and cadence. */
const choices = ["schedule-project", "combined-model-selector", "schedule-cadence-preset"].map(within).join();

/** What a letter in a schedule's prompt costs the fields around it. */
export async function schedules(): Promise<Row[]> {
  const { daemon, page, close } = await openDemoPage();
  await prepareToCountDraws(page);
  await page.goto(`http://127.0.0.1:${daemon.port}/schedules`);
  await page.getByRole("button", { name: "Edit schedule Look after the receipts" }).click();
  const prompt = page.getByTestId("schedule-prompt");
  // The fields have to stand before counting begins, or their first draw could be taken for the
  // letter's doing.
  await page.getByTestId("combined-model-selector").waitFor();
  const draws = await countDraws(page, choices, () => prompt.press("x"));
  // A new cadence has to draw its own field again. This shows that the selectors still find
  // something and that a 0 for the letter means no draws.
  const other = await countDraws(page, choices, () => page.getByTestId("schedule-cron-expression").fill("5 * * * *"));
  await close();
  if (other === 0) throw new Error("The cadence has changed, and no draw of it was counted.");
  return [{ name: "a letter in a schedule's prompt: draws of project, model and cadence", figure: draws, bound: 0 }];
}
