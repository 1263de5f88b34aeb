import { expect, test } from "vitest";
import { requireLocalFolder } from "./local-folder.ts";

test("a folder of this machine is opened, and nothing else", async () => {
  const folder = import.meta.dirname;
  expect(await requireLocalFolder(folder)).toBe(folder);
  for (const path of [
    import.meta.filename,
    `/${folder}`,
    "\\\\server\\share",
    "desktop",
    `${folder}/No.app`,
    `${folder}/no`,
    1,
  ])
    await expect(requireLocalFolder(path)).rejects.toThrow(/./);
});
