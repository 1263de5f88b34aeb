import { mkdtemp, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { inject } from "vitest";
import { startDaemon } from "../../daemon/daemon.ts";
import { appTest } from "./page-test.ts";

const program = join(import.meta.dirname, "../small-agent/small-agent.ts");

appTest("a person works with an agent of their own, and finds it again after a restart", async ({ page, expect }) => {
  const home = await mkdtemp(join(tmpdir(), "ruvak-"));
  const folder = await mkdtemp(join(tmpdir(), "ruvak-notes-"));
  const notes = join(folder, "notes.txt");
  await writeFile(notes, "Mind teh gap.\n");
  const agent = `"${process.execPath}" '${program}'`;
  const start = () => startDaemon({ port: 0, dist: inject("pages").app, home, agent, folder });
  let daemon = await start();
  const open = () => page.goto(`http://127.0.0.1:${daemon.port}`);
  const send = async (text: string) => {
    await page.getByRole("textbox", { name: "Message agent..." }).fill(text);
    await page.keyboard.press("Enter");
  };

  // The agent that waits is what the page begins with.
  await open();
  await send("mend the notes");
  // By their buttons: while a call runs, a brighter copy of its text passes over it.
  await page.getByRole("button", { name: "Read notes.txt" }).waitFor();
  await page.getByRole("button", { name: "Mend it" }).click();
  await page.getByText("The notes are mended.").waitFor();
  await page.getByRole("button", { name: "Shell cat notes.txt" }).waitFor();
  expect(await readFile(notes, "utf8")).toBe("Mind the gap.\n");

  await send("wait for me");
  await page.getByText("I wait.").waitFor();
  await page.getByRole("button", { name: "Stop agent" }).click();
  await expect.poll(() => page.getByTestId("turn-working-elapsed").count()).toBe(0);

  // An open page would go on asking for pieces of itself.
  await page.goto("about:blank");
  await daemon.close();
  daemon = await start();
  await open();
  await page.getByText("The notes are mended.").waitFor();
  await send("Hello again");
  await page.getByText(/heard Hello again/).waitFor();
  await page.goto("about:blank");
  await daemon.close();
  await Promise.all([home, folder].map((path) => rm(path, { recursive: true })));
});
