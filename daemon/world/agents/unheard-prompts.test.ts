import { appendFile, readFile, writeFile } from "node:fs/promises";
import { basename, join } from "node:path";
import { expect, test, vi } from "vitest";
import { prepareLocalDaemon } from "../../../tests/local-daemon.ts";
import { LineFile } from "../line-file.ts";

const local = prepareLocalDaemon();

/** An agent that was told something while it waited for an answer, and has not heard it. */
async function leaveUnheard() {
  const client = await local.connect();
  const { id } = await client.createAgent({ provider: "scripted", cwd: local.home, initialPrompt: "/ask" });
  await client.waitForFinish(id);
  await local.daemon.host.world.agents.get(id).prompt({ text: "By the way" }, "steer");
  await local.restart();
  const readUnheard = () => local.daemon.host.world.agents.get(id).unheard.all.map(({ text }) => text);
  expect(readUnheard()).toEqual(["By the way"]);
  return { folder: join(local.home, "agents", id), readUnheard };
}

test("a conversation with something unheard is read whole by one start, and by none after that", async () => {
  const { readUnheard } = await leaveUnheard();
  const read = vi.spyOn(LineFile.prototype, "read");
  await local.restart();
  expect(read).not.toHaveBeenCalled();
  read.mockRestore();
  expect(readUnheard()).toEqual(["By the way"]);
});

test.each([
  ["is not said again after an older version has gone on with the conversation", true, []],
  ["is said after a daemon that was killed", false, ["By the way"]],
])("what was unheard %s", async (_name, isOlder, left) => {
  const { folder, readUnheard } = await leaveUnheard();
  const timeline = join(folder, "timeline.jsonl");
  const item = { type: "user_message", text: "Go on", messageId: "m" };
  await appendFile(timeline, `${JSON.stringify({ item, timestamp: new Date().toISOString() })}\n`);
  const record = join(folder, "agent.json");
  const { readLength, ...older } = JSON.parse(await readFile(record, "utf8")) as { readLength: number };
  await writeFile(record, JSON.stringify(isOlder ? older : { ...older, readLength }));
  await local.restart();
  expect(readUnheard()).toEqual(left);
});

test("a message that the conversation lacks, since the daemon was killed in between, is not told twice", async () => {
  const { folder, readUnheard } = await leaveUnheard();
  // Its sender says it again.
  await writeFile(join(folder, "unheard", "9.json"), JSON.stringify({ text: "Cut off", messageId: "cut" }));
  await local.restart();
  expect(readUnheard()).toEqual(["By the way"]);
});

test("of a stop that a killed daemon had not told yet, the conversation tells after all, and once", async () => {
  const { folder } = await leaveUnheard();
  const getAgent = () => local.daemon.host.world.agents.get(basename(folder));
  getAgent().unheard.stop(getAgent().timeline.maxSeq);
  const record = join(folder, "agent.json");
  const saved = JSON.parse(await readFile(record, "utf8")) as object;
  await writeFile(record, JSON.stringify({ ...saved, readLength: 0 }));
  for (const start of ["first", "second"]) {
    await local.restart();
    expect(getAgent().unheard.all).toMatchObject([{ text: "By the way", isStopped: true }]);
    const told = getAgent().timeline.rows.filter(({ item }) => JSON.stringify(item).includes("Stopped before"));
    expect(told, `at the ${start} start`).toHaveLength(1);
  }
});
