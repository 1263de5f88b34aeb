/*
 * Runs a client against a local daemon and breaks the connection or the data on purpose. Files,
 * long messages and terminal output must arrive whole and once, or fail with a clear error. The
 * tests share one daemon, whose faults are switched on and off in the course of a test.
 */
import { readdir } from "node:fs/promises";
import { basename, dirname, join } from "node:path";
import { expect, test, vi } from "vitest";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";

// Over a real socket that does what a bad line does.

const local = prepareLocalDaemon();
/**
 * The bytes repeat every 251, which does not divide the usual power-of-two chunk sizes, so a lost
 * or swapped piece would show in the comparison.
 */
const upload = {
  bytes: Uint8Array.from({ length: 300_000 }, (_, index) => index % 251),
  fileName: "a",
  mimeType: "x/y",
};
const listUploads = () => readdir(join(local.home, "uploads"));

test("a file comes back as it was sent, or not at all", async () => {
  const client = await local.connect();
  const { file } = await client.uploadFile(upload);
  const read = () => client.readFile(dirname(file!.path), basename(file!.path));
  expect(Buffer.compare((await read()).bytes, upload.bytes)).toBe(0);
  // The same read that has just succeeded now breaks off early; it must reject instead of
  // returning a shorter file.
  local.daemon.host.faults.cutFilesAt = 1000;
  await expect(read()).rejects.toThrow("The file did not arrive whole. Try again.");
});

test("an upload that is torn fails, leaves no half of a file, and can be made again", async () => {
  const client = await local.connect();
  const before = await listUploads();
  // Drops the sessions when the next request comes in, so the upload loses its line under way.
  local.daemon.host.faults.beforeRequest = () => local.daemon.sessions.drop();
  await expect(client.uploadFile(upload)).rejects.toMatchObject({ code: "DAEMON_CONNECTION_LOST" });
  // Must come before connecting again, or the next request would lose its line too.
  local.daemon.host.faults = {};
  await client.connect();
  // The daemon may tidy up later than the client learns of the failure, hence the waiting.
  await vi.waitFor(async () => expect(await listUploads()).toEqual(before));
  expect((await client.uploadFile(upload)).file?.size).toBe(300_000);
});

test("a long message comes whole, whatever is said meanwhile", async () => {
  const client = await local.connect();
  const { id } = await client.createAgent({ provider: "claude", cwd: local.home });
  // The three characters take 2, 3 and 4 bytes in UTF-8, so the text has 450,000 bytes, and a cut
  // at a fixed byte count can fall inside a character.
  const text = "ä€😀".repeat(50_000);
  // Neither is awaited before the ping, so the short message and the ping can meet the long one on
  // its way. The timeline must still show the long one first.
  const sending = [client.sendAgentMessage(id, text), client.sendAgentMessage(id, "And this")];
  await client.ping();
  await Promise.all(sending);
  const { entries } = await client.fetchAgentTimeline(id);
  expect(entries.flatMap(({ item }) => (item.type === "user_message" ? item.text : []))).toEqual([text, "And this"]);
});

test("a terminal goes on after the line was lost, and is typed to once", async () => {
  const client = await local.connect();
  // With the terminal's echo off, typed text appears only through the loop's "got" lines, so each
  // of them stands for one line received.
  const { terminal } = await client.createTerminal(local.home, "Echo", undefined, {
    command: "/bin/sh",
    args: ["-c", "stty -echo; echo ready; while read line; do echo got $line; done"],
  });
  let shown = "";
  const stream = client.observeTerminal(terminal!.id, (message) => {
    // Each connection begins with the whole screen.
    if (message.type === "snapshot") shown = message.state.grid.flatMap((row) => row.map(({ char }) => char)).join("");
    else if (message.type === "restore") shown = Buffer.from(message.data).toString();
    else shown += Buffer.from(message.data).toString();
  });
  const shows = (text: RegExp) => vi.waitFor(() => expect(shown).toMatch(text));
  const type = (data: string) => client.sendTerminalInput(terminal!.id, { type: "input", data });
  await stream.ready;
  await shows(/ready/);
  type("one\r");
  await shows(/got one/);

  // Subscribed before the drop, so that the new connection's snapshot cannot be missed. Typing
  // before it arrives could meet a dead line.
  const restored = new Promise((resolve) => stream.subscribe({ snapshot: resolve, update() {} }));
  local.daemon.sessions.drop();
  await restored;
  type("two\r");
  await shows(/got two/);
  // The snapshot replaced what was shown, so "got one" must come from the restored screen, and a
  // repeated input would add a third match.
  expect(shown.match(/got \w+/g)).toEqual(["got one", "got two"]);
  await client.killTerminal(terminal!.id);
});
