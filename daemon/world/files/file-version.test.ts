import { mkdtemp, readdir, readFile, realpath, stat } from "node:fs/promises";
import { writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { readVersion, writeText } from "./file-version.ts";

/** Another program, which is quicker than the host: it works right after one of the host's steps. */
const meanwhile: { writeFile?: () => void; rename?: () => void } = {};
vi.mock("node:fs/promises", async (importOriginal) => {
  const fs = await importOriginal<typeof import("node:fs/promises")>();
  return {
    ...fs,
    writeFile: (...step: Parameters<typeof fs.writeFile>) => fs.writeFile(...step).then(() => meanwhile.writeFile?.()),
    rename: (...step: Parameters<typeof fs.rename>) => fs.rename(...step).then(() => meanwhile.rename?.()),
  };
});

test("what another program writes during a write stays, and is never taken for what was written", async () => {
  const cwd = await mkdtemp(join(await realpath(tmpdir()), "file-version-"));
  // As long as a name can be.
  const path = `${"a".repeat(251)}.txt`;
  const place = { cwd, path };
  const readDisk = () => readFile(join(cwd, path), "utf8");
  const writeOver = async (text: string) => {
    const { mtime, mtimeNs, size } = await stat(join(cwd, path), { bigint: true });
    const expectedRevision = `${mtimeNs.toString(36)}-${size}`;
    return writeText(place, text, { expectedModifiedAt: mtime.toISOString(), expectedRevision });
  };
  writeFileSync(join(cwd, path), "before");

  meanwhile.writeFile = () => writeFileSync(join(cwd, path), "theirs");
  expect(await writeOver("mine")).toEqual({ status: "conflict", version: await readVersion(place) });
  expect([await readDisk(), await readdir(cwd)]).toEqual(["theirs", [path]]);

  delete meanwhile.writeFile;
  meanwhile.rename = () => writeFileSync(join(cwd, path), "theirs again");
  const written = await writeOver("mine");
  expect(written).toMatchObject({ status: "written", size: 4 });
  expect(await readVersion(place)).not.toMatchObject({ revision: "revision" in written && written.revision });
});
