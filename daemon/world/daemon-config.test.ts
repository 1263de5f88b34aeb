import { mkdtemp, readFile, readdir, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { DaemonConfig } from "./daemon-config.ts";

let home: string;
let file: string;
const write = (config: object) => writeFile(file, JSON.stringify(config));
const read = async () => JSON.parse(await readFile(file, "utf8")) as object;
const profile = (id: string, command: unknown) => ({ id, name: id, command });

beforeEach(async () => {
  home = await mkdtemp(join(tmpdir(), "config-"));
  file = join(home, "config.json");
  onTestFinished(() => rm(home, { recursive: true }));
});

test("what someone has written into the file outlives the next change from a client", async () => {
  await write({ hostnames: ["one.example"] }); // All else is as it is by itself.
  const config = await DaemonConfig.open(home);
  await write({ hostnames: ["two.example"], ofALaterVersion: 1 });
  await config.apply({ autoArchiveAfterMerge: true });
  const expected = { hostnames: ["two.example"], ofALaterVersion: 1, autoArchiveAfterMerge: true };
  expect(config.value).toMatchObject({ ...expected, mcp: { injectIntoAgents: true } });
  expect(await read()).toMatchObject(expected);

  await writeFile(file, '{ "hostnames": ['); // They are not done yet.
  await expect(config.apply({ autoArchiveAfterMerge: false })).rejects.toThrow("damaged");
  expect(await readFile(file, "utf8")).toBe('{ "hostnames": [');
});

test("a wrong value costs itself alone, and a copy of the file is set aside", async () => {
  const written = {
    autoArchiveAfterMerge: "yes",
    mcp: { enabled: true, injectIntoAgents: 1 },
    providers: { claude: { enabled: "no", note: "mine" }, codex: { enabled: false } },
    terminalProfiles: [profile("a", "a"), profile("b", 5), profile("c", 5), profile("d", "d")],
  };
  await write(written);
  const log = vi.spyOn(console, "error").mockReturnValue();
  const { value } = await DaemonConfig.open(home);
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();
  expect(value).toMatchObject({
    autoArchiveAfterMerge: false,
    mcp: { enabled: true, injectIntoAgents: true },
    providers: { claude: { note: "mine" }, codex: { enabled: false } },
  });
  expect(value.terminalProfiles?.map(({ id }) => id)).toEqual(["a", "d"]);
  await DaemonConfig.open(home);
  const [copy, ...more] = (await readdir(home)).filter((name) => name.includes("damaged"));
  expect(more).toEqual([]);
  expect(JSON.parse(await readFile(join(home, copy!), "utf8"))).toEqual(written);
});
