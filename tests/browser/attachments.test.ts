/*
 * Follows attached files from the file chooser to the agent, and images from where they are stored
 * to the screen. The app tests use a daemon with scripted agents, whose answers tell what reached
 * them. The gallery tests show the same images twice, once kept by the browser and once in a
 * folder of the desktop shell. The last test writes the stored state by hand, as if a message had
 * been cut off on its way.
 */
import { mkdtemp, readdir, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { installBridge } from "../../desktop/bridge.ts";
import { createDesktopShell } from "../../desktop/shell.ts";
import { appTest, galleryTest } from "./page-test.ts";

/** A picture of 3 × 2 pixels. */
const dot = "R0lGODlhAwACAIAAAAAAAP///yH5BAEAAAAALAAAAAADAAIAAAIChF8AOw==";

appTest("what is attached outlives a reload, and reaches the agent", async ({ page, address, daemon, expect }) => {
  await page.goto(address);
  await page.getByRole("button", { name: /^newer-node/ }).click();
  const field = page.getByRole("textbox", { name: "Message agent..." });
  await field.fill("What is new in https://github.example.org/mara/supper/pull/14?");
  const choose = async (item: string, name: string, content: string) => {
    await page.getByRole("button", { name: "Add attachment" }).click();
    // The wait has to begin before the click, or the chooser could open unnoticed. It is awaited
    // only afterwards, as nothing opens until the click.
    const choosing = page.waitForEvent("filechooser");
    await page.getByText(item).click();
    await (await choosing).setFiles({ name, mimeType: "", buffer: Buffer.from(content, "base64") });
  };
  await choose("Add image", "dot.gif", dot);
  // btoa, because choose decodes base64 for each file; the agent gets the plain "who;what" back.
  await choose("Upload file", "notes.csv", btoa("who;what"));
  // All three must be there before the reload, so that it tests what was kept and not what was
  // still being added.
  for (const name of ["Open PR #14", "Open image attachment", "notes.csv"])
    await page.getByRole("button", { name, exact: true }).waitFor();
  await page.reload();
  await page.getByRole("button", { name: "notes.csv", exact: true }).waitFor();
  await field.press("Enter");
  const agent = daemon.host.world.agents.all.find(({ snapshot }) => snapshot.title?.includes("upgrade"))!;
  // The picture was chosen as a GIF without a type, yet the agent is told of a PNG with the same 3
  // × 2 pixels.
  for (const part of ['begins with "who;what"', "3 × 2 pixels, image/png", "Round tips up to whole euros"])
    await expect.poll(() => agent.lastMessage).toContain(part);
});

appTest(
  "a finger on a picture shows it, and only its own button takes it away",
  async ({ browser, address, expect }) => {
    // Touch is set for a whole context, so this test makes its own in place of the page it could
    // be given, and closes it at the end.
    const context = await browser.newContext({ viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true });
    const page = await context.newPage();
    await page.goto(address);
    await page.getByRole("button", { name: "Open menu" }).tap();
    await page.getByRole("button", { name: /^handbook/ }).tap();
    await page.getByRole("button", { name: "Add attachment" }).tap();
    const choosing = page.waitForEvent("filechooser");
    await page.getByText("Add image").tap();
    await (await choosing).setFiles({ name: "dot.gif", mimeType: "", buffer: Buffer.from(dot, "base64") });
    const pill = page.getByTestId("composer-image-attachment-pill");
    await pill.tap();
    // The tap on the pill only opened the picture. The pill must still be there after closing, or
    // the next tap would find no button.
    await page.getByRole("button", { name: "Close image" }).tap();
    await pill.getByRole("button", { name: "Remove image attachment" }).tap();
    await expect.poll(() => pill.count()).toBe(0);
    await context.close();
  },
);

/** How wide the images are that messages show; 0 for one that has not been loaded. */
const readWidths = (page: Page) =>
  page
    .getByRole("button", { name: "Open image attachment" })
    .locator("img")
    .evaluateAll((images) => images.map((image) => (image as HTMLImageElement).naturalWidth));

galleryTest("an image is kept by the browser, and shown from there", async ({ page, address, expect }) => {
  await page.goto(`${address}/turns`);
  // Polled, since an image has a width of 0 until it is loaded.
  await expect.poll(() => readWidths(page)).toEqual([640, 640, 640, 640]);
});

galleryTest("in the desktop window an image lies in the shell's folder", async ({ page, address, expect }) => {
  // The folder's name has a space, so the images must also load from a path that contains one.
  const home = await mkdtemp(join(tmpdir(), "ruvak shell-"));
  // Port 0 lets the system pick a free one, so runs side by side don't collide.
  const shell = await createDesktopShell({ port: 0, home, version: "1.0.0", emit: () => {} });
  // Before the page is opened, so that the app finds the bridge when it starts.
  await installBridge(page, shell.invoke);
  await page.goto(`${address}/turns`);
  await expect.poll(() => readWidths(page)).toEqual([640, 640, 640, 640]);
  // Three files for the four images on the page: what is shown again isn't stored again.
  const names = ["gallery-1.png", "gallery-2.png", "gallery-3.png"];
  await expect.poll(() => readdir(join(home, "attachments"))).toEqual(names);
  await shell.close();
  await rm(home, { recursive: true });
});

appTest("the picture of a message that was on its way reaches the agent", async ({ page, address, daemon, expect }) => {
  const { identity, world } = daemon.host;
  const agent = world.agents.all.find(({ snapshot }) => snapshot.status === "idle" && !snapshot.archivedAt)!;
  // The storage key "p" must equal the key under which the image is put into the database below,
  // or the message would point at nothing.
  const metadata = { id: "p", mimeType: "image/png", storageType: "web-indexeddb", storageKey: "p", createdAt: 0 };
  const message = {
    serverId: identity.serverId,
    agentId: agent.snapshot.id,
    clientMessageId: "m",
    text: "What is on it?",
    attachments: [{ kind: "image", metadata }],
    sentAt: Date.now(),
  };
  // The first visit only gives the script below the app's origin, to which the database and
  // localStorage belong.
  await page.goto(address);
  await page.evaluate(async (record) => {
    const opening = indexedDB.open("ruvak-attachments");
    await new Promise((resolve) => {
      // Runs only when the database doesn't exist yet at this version. The handlers are still in
      // time, because the events come after the current code has finished.
      opening.onupgradeneeded = () => opening.result.createObjectStore("files");
      opening.onsuccess = resolve;
    });
    // Two bytes that are no real PNG, hence the answer at the end: a picture it can't measure, of
    // 2 bytes.
    const image = new Blob(["hi"], { type: "image/png" });
    const transaction = opening.result.transaction("files", "readwrite");
    transaction.objectStore("files").put(image, "p");
    // The image must be stored for good before the message is recorded and the page reloads.
    await new Promise((resolve) => (transaction.oncomplete = resolve));
    opening.result.close();
    localStorage.setItem("@ruvak:sent-message:m", record);
  }, JSON.stringify(message));
  // Loading anew is what makes the app find the recorded message and send it; nothing is typed or
  // pressed in this test.
  await page.reload();
  // Rows without a text count as empty, so the whole conversation can be searched as one string.
  const said = () => agent.timeline.rows.map(({ item }) => ("text" in item ? item.text : "")).join("\n");
  await expect.poll(said).toContain("a picture that I can't measure, image/png, 2 bytes");
});
