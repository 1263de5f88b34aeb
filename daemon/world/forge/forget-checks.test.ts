import { mkdtemp, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { Person } from "../../../tests/forges/person.ts";
import { demoRemote } from "../../demo/forge-items.ts";
import { playForge, writeForgeFile } from "../../demo/played-forge/played-forge.ts";
import { Checkouts } from "../checkouts/checkouts.ts";
import { git } from "../checkouts/git.ts";
import { asIsNow, asKnown, Forge } from "./forge.ts";

let home: string;
let mara: Person;
let theo: Person;

beforeEach(async () => {
  home = await mkdtemp(join(tmpdir(), "ruvak-"));
  const remote = join(home, "demo/supper.git");
  await git(home, ["init", "--quiet", "--bare", remote]);
  mara = await Person.clone(remote, join(home, "mara"), demoRemote);
  await push(mara);
  theo = await Person.clone(remote, join(home, "theo"), demoRemote);
  await theo.run("checkout", "--quiet", "bread");
});
afterEach(() => rm(home, { recursive: true }));

let loaves = 0;
const commit = (person: Person) => person.commit("bread", "bread.txt", `${(loaves += 1)}\n`);
async function push(person: Person): Promise<void> {
  await commit(person);
  await person.push("bread");
}

// Besides the words that are the same for all, each forge has some of its own.
const passed = { checksStatus: "success", forgeSpecific: { forge: "gitlab", pipelineStatus: "success" } };
const unknown = { checksStatus: "none", checks: [], forgeSpecific: { pipelineStatus: null } };

async function tellForge(authState: "authenticated" | "unauthenticated"): Promise<void> {
  const facts = { number: 1, title: "Bread", url: "https://gitlab.example.org/mara/supper/-/merge_requests/1" };
  const branches = { baseRefName: "main", headRefName: "bread", projectPath: "mara/supper" };
  const said = { state: "open", body: null, labels: [] };
  const items = [{ kind: "change_request" as const, forge: "gitlab", ...facts, ...branches, ...said }];
  const checks = [{ name: "Pipeline", status: "success", url: null }];
  await writeForgeFile(home, {
    authState,
    items,
    states: { 1: { isDraft: false, mergeable: "MERGEABLE", checks, ...passed } },
  });
}

async function openForge(checkouts: Checkouts): Promise<Forge> {
  const forge = await Forge.open(home, checkouts);
  playForge({ home, forge });
  return forge;
}

/** As it was written before it was noted what the checks were made of. */
async function makeOlder(): Promise<void> {
  const file = join(home, "forge-answers.json");
  const text = await readFile(file, "utf8");
  const older = text.replace(/,\s*"headCommit": "\w+"/, "");
  expect(older).not.toBe(text);
  await writeFile(file, older);
}

test.each<{ name: string; before?: () => unknown; meanwhile: () => unknown; known: object; isOlder?: boolean }>([
  { name: "a commit that is only here", meanwhile: () => commit(mara), known: passed },
  { name: "a push", meanwhile: () => push(mara), known: unknown },
  {
    name: "a push that takes something back",
    before: () => push(mara),
    async meanwhile() {
      await mara.run("reset", "--quiet", "--hard", "HEAD~1");
      await mara.push("bread", "--force");
    },
    known: unknown,
  },
  {
    name: "a push by somebody else",
    async meanwhile() {
      await push(theo);
      await mara.run("fetch", "--quiet");
    },
    known: unknown,
  },
  {
    name: "a push that the forge had told of, and git not yet",
    before: () => push(theo),
    meanwhile() {},
    known: passed,
  },
  { name: "an update of this host", isOlder: true, meanwhile() {}, known: passed },
])("what is known of checks while the forge can't be asked, after $name", async (play) => {
  const { before, meanwhile, known, isOlder } = play;
  const cwd = mara.folder;
  const checkouts = new Checkouts(home);
  await before?.();
  await checkouts.read(cwd);
  await tellForge("authenticated");
  let forge = await openForge(checkouts);
  expect((await forge.read(cwd, asIsNow)).status).toMatchObject(passed);
  await forge.close();
  if (isOlder) await makeOlder();
  forge = await openForge(checkouts);
  await tellForge("unauthenticated");
  await meanwhile();
  await checkouts.read(cwd);
  expect(await forge.read(cwd, asIsNow)).toMatchObject({ authState: "unauthenticated", status: known });
  await forge.close();
});

test("after a push, what was known of checks goes before the forge has answered", async () => {
  const cwd = mara.folder;
  const checkouts = new Checkouts(home);
  await checkouts.read(cwd);
  await tellForge("authenticated");
  const forge = await openForge(checkouts);
  const read = async () => (await forge.read(cwd, asKnown)).status;
  expect(await read()).toMatchObject({
    ...passed,
    mergeable: "MERGEABLE",
    headCommit: await mara.run("rev-parse", "HEAD"),
  });
  await push(mara);
  await checkouts.read(cwd);
  expect(await read()).toMatchObject({
    ...unknown,
    mergeable: "UNKNOWN",
    headCommit: await mara.run("rev-parse", "HEAD"),
  });
  await forge.close();
});
