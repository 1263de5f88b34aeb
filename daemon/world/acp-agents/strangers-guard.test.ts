/*
 * Runs small shell scripts as agent programs against a local daemon and checks how, or whether,
 * they start in a folder that is blocked as a stranger's. Before each test a new folder is blocked
 * and made into a workspace, and install then registers a script that logs its start. That log is
 * the evidence: that it exists shows a start, and its text shows what the daemon passed along.
 * Running the workspace's setup lifts the block, so the tests compare what happens before and
 * after it.
 */
import { existsSync } from "node:fs";
import { mkdir, mkdtemp, readFile, realpath, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { beforeEach, expect, test, vi } from "vitest";
import type { DaemonClient } from "../../../src/client/daemon-client.ts";
import { prepareLocalDaemon } from "../../../tests/local-daemon.ts";

const local = prepareLocalDaemon();
const smallAgent = join(import.meta.dirname, "../../../tests/small-agent/small-agent.ts");
let client: DaemonClient;
/** With the code of somebody else's change request. */
let place: { cwd: string; workspaceId: string };

beforeEach(async () => {
  client = await local.connect();
  // The quote in the folder's name makes the tests notice if a path gets into a program's
  // arguments without being escaped.
  const cwd = await realpath(await mkdtemp(join(local.home, 'a"b-')));
  const source = { kind: "change_request" as const, forge: "github", number: 7, headRepository: "lena/supper" };
  // The block comes before the workspace, so no agent can be made there while the folder still
  // counts as one's own.
  await local.daemon.host.world.setups.block({ id: cwd, directory: cwd, branch: "b" }, source);
  const { workspace } = await client.createWorkspace({ source: { kind: "directory", path: cwd } });
  place = { cwd, workspaceId: workspace!.id };
});

/** A program of this name, which writes down what it is started with. */
async function install(name: string, ...flags: string[]) {
  const path = join(local.home, "bin", name);
  const log = `${path}.log`;
  await mkdir(join(local.home, "bin"), { recursive: true });
  // A log left from an earlier start under this name would make hasStarted true too soon.
  await rm(log, { force: true });
  const start = `exec "${process.execPath}" "${smallAgent}" ${flags.join(" ")}`;
  // The flags stand in the script itself, so the log holds only what the daemon adds: the
  // variable, then the arguments. Each start overwrites it, and with neither of them it is a blank
  // line, which readStart trims to "".
  await writeFile(path, `#!/bin/sh\necho "$GEMINI_CLI_TRUST_WORKSPACE" "$@" > ${log}\n${start}\n`, { mode: 0o755 });
  await client.patchDaemonConfig({ providers: { [name]: { extends: "acp", label: "Small", command: [path] } } });
  return {
    make: () => client.createAgent({ provider: name, ...place }),
    hasStarted: () => existsSync(log),
    readStart: async () => (await readFile(log, "utf8")).trim(),
  };
}

/**
 * The wait also ends when the turn is held up by a question, which is then the first pending
 * permission.
 */
async function ask(id: string, text: string) {
  await client.sendAgentMessage(id, text);
  const { final, lastMessage } = await client.waitForFinish(id);
  return { question: final?.pendingPermissions[0], lastMessage };
}

async function listNotices(id: string) {
  const { entries } = await client.fetchAgentTimeline(id);
  return entries.flatMap(({ item }) => (item.type === "notification" ? item.message : []));
}

async function runSetup() {
  await client.runWorkspaceSetup(place.workspaceId);
  const { setups } = local.daemon.host.world;
  // Waits for the daemon's own record, so that what follows can rely on the setup being over.
  await vi.waitFor(() => expect(setups.find(place.workspaceId)?.status).toBe("completed"));
}

test.each([
  { name: "gemini", flags: ["--gemini"], start: "false" },
  {
    name: "codex-acp",
    flags: [],
    start:
      '-c projects={FOLDER={trust_level="untrusted"}} -c project_doc_max_bytes=0 -c skills.include_instructions=false',
  },
  { name: "claude-code-acp", flags: ["--claude"], start: "", settingSources: ["user"] },
  { name: "claude-agent-acp", flags: ["--claude", "--options"], start: "", settingSources: ["user"] },
])("$name leaves alone what a stranger's branch has for it until its setup is run", async (program) => {
  const { make, readStart } = await install(program.name, ...program.flags);
  const { id } = await make();
  // Undefined for programs that get no such options, which matches the rows without
  // settingSources.
  const readOptions = async () => JSON.parse((await ask(id, "servers")).lastMessage!).more?.claudeCode.options;
  // The first pass changes nothing before the refresh, so the second proves that a refresh alone
  // keeps the limits. Only then does the setup run, and the last refresh is to lift them.
  for (const goOn of [async () => {}, runSetup]) {
    expect((await readOptions())?.settingSources).toEqual(program.settingSources);
    expect(await readStart()).toBe(program.start.replace("FOLDER", JSON.stringify(place.cwd)));
    expect((await client.fetchAgent(id))?.agent.currentModeId).not.toBe("acceptEdits");
    expect((await make()).currentModeId).not.toBe("acceptEdits");
    // Claude's first adapter would let the folder's settings say what may be done by the host's tools.
    const keepsTools = !program.settingSources;
    expect((await ask(id, "offers")).lastMessage).toContain(`writes ${keepsTools}`);
    await goOn();
    await client.refreshAgent(id);
  }
  // One notice in all, though the agent was refreshed while the folder was still blocked.
  expect(await listNotices(id)).toEqual([expect.stringContaining("lena/supper. Its own instructions and settings")]);
  expect((await readOptions())?.settingSources).toBeUndefined();
  expect(await readStart()).toBe("");
});

test("any other program starts in a stranger's branch only after a yes, which is for all of its agents there", async () => {
  const { make, hasStarted } = await install("small", "--tools", "--model", "gemini");
  const [first, second, third] = [await make(), await make(), await make()];
  const { question } = await ask(first.id, "Hello");
  expect(question).toMatchObject({
    description: "This branch comes from lena/supper, and Small may run what it finds in it.",
  });
  await client.respondToPermissionAndWait(first.id, question!.id, { behavior: "deny" });
  expect((await client.fetchAgent(first.id))?.agent.status).toBe("idle");
  expect(await listNotices(first.id)).toEqual([expect.stringContaining("Stopped before the agent had heard this")]);
  expect(hasStarted()).toBe(false);

  // Both agents wait with a question of the same workspace and command, so the answer to the first
  // one's has to let the second go on as well.
  const [again] = await Promise.all([ask(first.id, "Hello"), ask(second.id, "Hello")]);
  await client.respondToPermissionAndWait(first.id, again.question!.id, { behavior: "allow" });
  for (const { id } of [first, second]) expect((await client.waitForFinish(id)).lastMessage).toContain("Hello, notes");
  expect((await ask(third.id, "hire")).lastMessage).toContain("heard Hello");
});

test("where nobody can be asked, such a program doesn't start; the setup's run answers for all who are", async () => {
  const { make, hasStarted } = await install("listing", "--load", "--apart");
  const { entries } = await client.fetchRecentProviderSessions({ providers: ["listing"] });
  expect(entries.map(({ cwd }) => cwd)).not.toContain(place.cwd);
  const session = { providerId: "listing", providerHandleId: "old", ...place };
  await expect(client.importAgent(session)).rejects.toThrow('Press "Run setup" first');

  const { id } = await make();
  expect((await ask(id, "Hello")).question).toBeDefined();
  // Nobody answers the open question here: the end of the block does, and the held message is then
  // heard.
  await runSetup();
  expect((await client.waitForFinish(id)).lastMessage).toContain("heard Hello");
  expect(hasStarted()).toBe(true);
  expect((await client.importAgent(session)).workspaceId).toBe(place.workspaceId);
});
