import { execFileSync } from "node:child_process";
import { chmod, mkdir, mkdtemp, readdir, readFile, realpath, rename, stat, symlink, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { beforeEach, expect, test, vi } from "vitest";
import type { DaemonClient } from "../../src/client/daemon-client.ts";
import type { FileVersion } from "../../src/protocol/file-messages.ts";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";

const local = prepareLocalDaemon();
let client: DaemonClient;
/** A folder with "a.txt", "src/app.ts", and a link that leads out of it. */
let cwd: string;

const write = (path: string, content: string | Uint8Array) => writeFile(join(cwd, path), content);
beforeEach(async () => {
  client = await local.connect();
  cwd = await mkdtemp(join(await realpath(local.home), "folder-"));
  await mkdir(join(cwd, "src"));
  await write("a.txt", "one\n");
  await write("src/app.ts", "app");
  await symlink(local.home, join(cwd, "out"));
});

test("folders are listed, files are read whole, and nothing outside is shown", async () => {
  const { entries } = await client.listDirectory(cwd, "src");
  expect(entries).toMatchObject([{ name: "app.ts", path: "src/app.ts", kind: "file", size: 3 }]);
  const large = Buffer.alloc(300_000, "é");
  await write("large.txt", large);
  const read = await client.readFile(cwd, "large.txt");
  expect(read).toMatchObject({ kind: "text", mime: "text/plain", size: large.length });
  expect(large.equals(read.bytes)).toBe(true);
  await write("old.txt", Uint8Array.of(0xe9));
  expect(await client.readFile(cwd, "old.txt")).toMatchObject({ kind: "text" });
  await write("sixteen.txt", Buffer.from("old", "utf16le"));
  expect(await client.readFile(cwd, "sixteen.txt")).toMatchObject({ kind: "binary" });
  await write("a.svg", "<svg/>");
  expect(await client.readFile(cwd, "a.svg")).toMatchObject({ kind: "image", mime: "image/svg+xml" });
  const answer = await client.requestFileExplorer(cwd, "a.txt", "file");
  expect(answer.file).toMatchObject({ encoding: "utf-8", content: "one\n" });

  await expect(client.readFile(cwd, "large.txt", undefined, 1000)).rejects.toThrow("File is too large to display");
  await expect(client.readFile(cwd, "gone.txt")).rejects.toThrow("There is no such file");
  for (const path of ["../", "out", "out/identity.json", local.home]) {
    await expect(client.listDirectory(cwd, path)).rejects.toThrow("is outside of");
  }
});

// Elsewhere disks know only names that are text.
test.runIf(process.platform === "linux")("a file whose name is no text is shown", async () => {
  await writeFile(Buffer.concat([Buffer.from(join(cwd, "src/caf")), Buffer.of(0xe9)]), "old");
  const { entries } = await client.listDirectory(cwd, "src");
  expect(entries.map(({ name }) => name)).toEqual(["app.ts", "caf\uFFFD"]);
});

test("a file is only written over the version that the editor began with", async () => {
  await chmod(join(cwd, "a.txt"), 0o755);
  const heard: FileVersion[] = [];
  const { initial } = await client.subscribeFile({ cwd, path: "a.txt" }, (version) => heard.push(version));
  const began = initial as Extract<FileVersion, { status: "ready" }>;
  const expected = { expectedModifiedAt: began.modifiedAt, expectedRevision: began.revision };
  const place = { cwd, path: "a.txt" };

  const written = await client.writeFile({ ...place, content: "two\n", ...expected });
  expect(written).toMatchObject({ status: "written", size: 4 });
  await vi.waitFor(() => expect(heard).toMatchObject([{ ...written, status: "ready" }]));
  const late = await client.writeFile({ ...place, content: "three\n", ...expected });
  expect(late).toEqual({ status: "conflict", version: { ...place, ...written, status: "ready" } });
  expect(await readFile(join(cwd, "a.txt"), "utf8")).toBe("two\n");
  expect((await stat(join(cwd, "a.txt"))).mode & 0o777).toBe(0o755);
  expect(await readdir(cwd)).toEqual(["a.txt", "out", "src"]);

  // Under the test runner the watcher does not know a missing file by its error.
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  await client.deleteFileEntry(place);
  await vi.waitFor(() => expect(heard.at(-1)).toEqual({ ...place, status: "missing" }));
  warn.mockRestore();
});

test('"~" is the home of whoever runs the host, and a file that grows fast is told of once a second', async () => {
  vi.stubEnv("HOME", cwd);
  const place = { cwd: "~", path: "~/src/app.ts" };
  expect(await client.readFile(place.cwd, place.path)).toMatchObject({ kind: "text", size: 3 });
  await expect(client.readFile("~", "~/../identity.json")).rejects.toThrow("is outside of");
  const heard: FileVersion[] = [];
  const start = Date.now();
  await client.subscribeFile(place, (version) => heard.push(version));
  for (let size = 4; size <= 40; size += 1) {
    await write("src/app.ts", "x".repeat(size));
    await new Promise((resolve) => setTimeout(resolve, 5));
  }
  await vi.waitFor(() => expect(heard.at(-1)).toMatchObject({ ...place, size: 40 }));
  expect(heard.length).toBeLessThanOrEqual(1 + Math.ceil((Date.now() - start) / 1000));
  // Its folder takes it along.
  await rename(join(cwd, "src"), join(cwd, "lib"));
  await vi.waitFor(() => expect(heard.at(-1)).toEqual({ ...place, status: "missing" }));
  await rename(join(cwd, "lib"), join(cwd, "src"));
  vi.unstubAllEnvs();
});

test.each(["notes.txt~", "a\\b.txt", "linked/app.ts"])("%s is followed", async (path) => {
  await symlink("src", join(cwd, "linked"));
  await write(path, "old");
  const heard: FileVersion[] = [];
  await client.subscribeFile({ cwd, path }, (version) => heard.push(version));
  await write(path, "newer");
  await vi.waitFor(() => expect(heard.at(-1)).toMatchObject({ size: 5 }));
  if (path !== "linked/app.ts") return;
  // The link leads elsewhere.
  await mkdir(join(cwd, "lib"));
  await write("lib/app.ts", "another");
  await symlink("lib", join(cwd, "next"));
  await rename(join(cwd, "next"), join(cwd, "linked"));
  await vi.waitFor(() => expect(heard.at(-1)).toMatchObject({ size: 7 }));
});

test("entries are made, renamed, copied and deleted, never over others or elsewhere", async () => {
  const file = { cwd, parentPath: "src", name: "b.ts", kind: "file" as const };
  expect(await client.createFileEntry(file)).toMatchObject({ success: true, path: "src/b.ts" });
  expect(await client.createFileEntry(file)).toMatchObject({ success: false, path: null });
  expect(await client.createFileEntry({ ...file, parentPath: "out" })).toMatchObject({ success: false });
  expect(await client.renameFileEntry({ cwd, path: "src/b.ts", name: "app.ts" })).toMatchObject({ success: false });
  expect(await client.renameFileEntry({ cwd, path: "src/b.ts", name: "../b.ts" })).toMatchObject({ success: false });
  expect(await client.renameFileEntry({ cwd, path: "src/b.ts", name: "c.ts" })).toMatchObject({
    renamedPath: "src/c.ts",
  });
  expect(await client.duplicateFileEntry({ cwd, path: "src" })).toMatchObject({ duplicatedPath: "src copy" });
  expect(await client.duplicateFileEntry({ cwd, path: "src/c.ts" })).toMatchObject({ duplicatedPath: "src/c copy.ts" });
  expect(await client.duplicateFileEntry({ cwd, path: "src/c.ts" })).toMatchObject({
    duplicatedPath: "src/c copy 2.ts",
  });
  await client.createFileEntry({ ...file, name: "v1.2", kind: "directory" });
  expect(await client.duplicateFileEntry({ cwd, path: "src/v1.2" })).toMatchObject({
    duplicatedPath: "src/v1.2 copy",
  });
  for (const path of ["", ".", "src/..", "out/identity.json"]) {
    expect(await client.deleteFileEntry({ cwd, path })).toMatchObject({ success: false });
  }
  // The link goes, and what it leads to stays.
  for (const path of ["src", "out"]) await client.deleteFileEntry({ cwd, path });
  expect(await readdir(cwd)).toEqual(["a.txt", "src copy"]);
  expect(await readdir(local.home)).toContain("identity.json");
});

test("a download works once, and only for who asks this machine", async () => {
  await write("ü (1).txt", "content");
  const { token, fileName } = await client.requestDownloadToken(cwd, "ü (1).txt");
  expect(fileName).toBe("ü (1).txt");
  const url = `http://127.0.0.1:${local.daemon.port}/api/files/download?token=${token}`;
  expect((await fetch(url, { headers: { origin: "https://example.org" } })).status).toBe(404);
  const response = await fetch(url);
  expect(response.headers.get("content-disposition")).toBe("attachment; filename*=UTF-8''%C3%BC%20%281%29.txt");
  expect(response.headers.get("x-content-type-options")).toBe("nosniff");
  expect(await response.text()).toBe("content");
  expect((await fetch(url)).status).toBe(404);
});

test("a download is of the file that was asked for, whatever has taken its place", async () => {
  const { token } = await client.requestDownloadToken(cwd, "src/app.ts");
  await rename(join(cwd, "src"), join(cwd, "before"));
  await mkdir(join(local.home, "secrets"));
  await writeFile(join(local.home, "secrets/app.ts"), "secret");
  await symlink(join(local.home, "secrets"), join(cwd, "src"));
  const url = `http://127.0.0.1:${local.daemon.port}/api/files/download?token=${token}`;
  expect((await fetch(url)).status).toBe(404);
});

test("an upload is kept under its own name, wherever it says that it belongs", async () => {
  const bytes = Buffer.alloc(300_000, 7);
  const { file } = await client.uploadFile({ bytes, fileName: "..\\../../a.png", mimeType: "image/png" });
  expect(file).toMatchObject({ fileName: "a.png", size: bytes.length });
  expect(file?.path).toBe(join(local.home, "uploads", file!.id, "a.png"));
  expect(bytes.equals(await readFile(file!.path))).toBe(true);
});

test("paths are suggested by what has been typed", async () => {
  await mkdir(join(cwd, "lib/app"), { recursive: true });
  await write("lib/app/index.ts", "");
  await write("happy.ts", "");
  const find = async (query: string, options: Parameters<DaemonClient["getDirectorySuggestions"]>[0] | object = {}) =>
    (await client.getDirectorySuggestions({ cwd, includeFiles: true, ...options, query })).entries.map(
      ({ path }) => path,
    );
  expect(await find("app")).toEqual(["lib/app", "src/app.ts", "happy.ts", "lib/app/index.ts"]);
  expect(await find("sapp")).toEqual(["src/app.ts"]);
  expect(await find("app.ts", { matchMode: "suffix" })).toEqual(["src/app.ts"]);
  // A name that has the very text in it comes before those that have its words.
  for (const name of ["lib-index.ts", "of an old lib index.md"]) await write(`src/${name}`, "");
  expect(await find("Lib index")).toEqual(["src/of an old lib index.md", "src/lib-index.ts", "lib/app/index.ts"]);
  expect(await find("index src")).toEqual(["src/lib-index.ts", "src/of an old lib index.md"]);
  expect(await find(join(cwd, "l"), { cwd: undefined, includeFiles: false })).toEqual([join(cwd, "lib")]);
  expect(await find(join(cwd, "o"), { cwd: undefined, includeFiles: false })).toEqual([join(cwd, "out")]); // a link

  execFileSync("git", ["init", "--quiet"], { cwd });
  await write(".gitignore", "lib\n");
  expect(await find("app", { includeDirectories: false })).toEqual(["src/app.ts", "happy.ts"]);

  // Repositories within this one are folders: a submodule, and one that git doesn't know yet.
  await mkdir(join(cwd, "vendor/module"), { recursive: true });
  execFileSync("git", ["update-index", "--add", "--cacheinfo", `160000,${"1".repeat(40)},vendor/module`], { cwd });
  execFileSync("git", ["init", "--quiet", "module"], { cwd });
  expect(await find("module")).toEqual(["module", "vendor/module"]);
  expect(await find("module", { includeDirectories: false })).toEqual([]);
});
