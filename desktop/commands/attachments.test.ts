/*
 * Runs the attachment commands against a real temporary folder, with a file beside it that they
 * may copy from but neither read nor delete.
 */
import { mkdtemp, readdir, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { createAttachmentCommands } from "./attachments.ts";

test("the page's images lie in one folder, and the page reaches no other file", async () => {
  const home = await mkdtemp(join(tmpdir(), "ruvak-"));
  const secret = join(home, "secret.png");
  await writeFile(secret, "hi");
  const commands = createAttachmentCommands(home);
  // Some commands throw before they return a promise. Being async, this turns that into the
  // rejection that the checks below expect.
  const call = async (name: string, args: object) => commands[name]!(args);

  const copied = await call("copy_attachment_file", { id: "a", extension: ".png", sourcePath: secret });
  expect(copied).toEqual({ path: join(home, "attachments/a.png"), byteSize: 2 });
  expect(await call("read_attachment_file", copied as object)).toBe("aGk=");
  await call("write_attachment_file", { id: "b", extension: ".jpg", base64: "aGk=" });
  // Ids are compared without the extension: a.png goes, b.jpg stays.
  await call("delete_other_attachment_files", { ids: ["b"] });
  expect(await readdir(join(home, "attachments"))).toEqual(["b.jpg"]);

  // A file outside, a path that leads outside once resolved, and the folder itself.
  for (const path of [secret, join(home, "attachments/../secret.png"), join(home, "attachments")]) {
    await expect(call("read_attachment_file", { path })).rejects.toThrow("no image");
    await expect(call("delete_attachment_file", { path })).rejects.toThrow("no image");
  }
  // The pattern for ids allows no dots or slashes.
  await expect(call("write_attachment_file", { id: "../c", extension: ".png", base64: "" })).rejects.toThrow("id");
  expect(await readFile(secret, "utf8")).toBe("hi");
  await rm(home, { recursive: true });
});
