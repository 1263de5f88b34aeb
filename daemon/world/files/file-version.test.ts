import { mkdtemp, readdir, readFile, realpath, stat } from "node:fs/promises";
import { linkSync, readdirSync, unlinkSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { readVersion, writeText } from "./file-version.ts";

/** Another program, which is quicker than the host: it works right after one of the host's steps. */
const meanwhile: { writeFile?: () => void; rename?: () => void } = {};
/** Files that can't be replaced, such as one that a container has from outside. */
const held = new Set<string>();
vi.mock("node:fs/promises", async (importOriginal) => {
  const fs = await importOriginal<typeof import("node:fs/promises")>();
  return {
    ...fs,
    writeFile: (...step: Parameters<typeof fs.writeFile>) => fs.writeFile(...step).then(() => meanwhile.writeFile?.()),
    async rename(...step: Parameters<typeof fs.rename>) {
      if (held.has(String(step[1]))) throw Object.assign(new Error("Busy"), { code: "EBUSY" });
      await fs.rename(...step);
      meanwhile.rename?.();
    },
  };
});

async function prepareFile(path: string) {
  const cwd = await mkdtemp(join(await realpath(tmpdir()), "file-version-"));
  const drafts = await mkdtemp(join(tmpdir(), "drafts-"));
  const place = { cwd, path };
  const writeOver = async (text: string) => {
    const { mtime, mtimeNs, size } = await stat(join(cwd, path), { bigint: true });
    const expectedRevision = `${mtimeNs.toString(36)}-${size}`;
    return writeText(place, text, { expectedModifiedAt: mtime.toISOString(), expectedRevision }, drafts);
  };
  writeFileSync(join(cwd, path), "before");
  return { cwd, place, writeOver, readDisk: () => readFile(join(cwd, path), "utf8") };
}

test("a file that has another name, or that can't be replaced, is written in its place", async () => {
  const { cwd, place, writeOver, readDisk } = await prepareFile("a.txt");
  linkSync(join(cwd, "a.txt"), join(cwd, "b.txt"));
  expect(await writeOver("one")).toMatchObject({ status: "written", size: 3 });
  expect(await readFile(join(cwd, "b.txt"), "utf8")).toBe("one");
  unlinkSync(join(cwd, "b.txt"));
  held.add(join(cwd, "a.txt"));
  const written = await writeOver("two");
  expect([written, await readDisk()]).toMatchObject([{ status: "written" }, "two"]);
  expect(await readVersion(place)).toMatchObject({ revision: "revision" in written && written.revision });
});

test("what another program writes during a write stays, and is never taken for what was written", async () => {
  // As long as a name can be.
  const path = `${"a".repeat(251)}.txt`;
  const { cwd, place, writeOver, readDisk } = await prepareFile(path);
  meanwhile.writeFile = () => {
    // Whatever lies beside it would be committed if the daemon ended now.
    expect(readdirSync(cwd)).toEqual([path]);
    writeFileSync(join(cwd, path), "theirs");
  };
  expect(await writeOver("mine")).toEqual({ status: "conflict", version: await readVersion(place) });
  expect([await readDisk(), await readdir(cwd)]).toEqual(["theirs", [path]]);

  delete meanwhile.writeFile;
  meanwhile.rename = () => writeFileSync(join(cwd, path), "theirs again");
  const written = await writeOver("mine");
  expect(written).toMatchObject({ status: "written", size: 4 });
  expect(await readVersion(place)).not.toMatchObject({ revision: "revision" in written && written.revision });
});
