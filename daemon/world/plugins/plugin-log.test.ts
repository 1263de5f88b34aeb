/*
 * Sends pieces of output through a stream into a `PluginLog` and compares what it keeps, written
 * as `sequence message`: once for line breaks and split characters, once for sheer amount.
 */
import { once } from "node:events";
import { PassThrough } from "node:stream";
import { expect, test } from "vitest";
import { PluginLog } from "./plugin-log.ts";

/** What is kept of these pieces, as they come. */
async function readLines(...pieces: (string | Buffer)[]): Promise<string[]> {
  const log = new PluginLog();
  const output = new PassThrough();
  log.follow(output, "stdout");
  for (const piece of pieces) output.write(piece);
  output.end();
  // `follow` added its "end" listener first, so the unfinished last line is in the log by now.
  await once(output, "end");
  return log.entries.map(({ sequence, message }) => `${sequence} ${message}`);
}

test("lines end in every way there is, also between two pieces", async () => {
  const [first, second] = [Buffer.from("ü").subarray(0, 1), Buffer.from("ü").subarray(1)];
  const lines = await readLines("a\r", "\nb\r\n\n1%\r", "2%\r\u001b[31m", first, second, "\u001b[0m\nend\r");
  expect(lines).toEqual(["0 a", "1 b", "2 ", "3 1%", "4 2%", "5 ü", "6 end"]);
});

test("a plugin may print more than a text can hold, in one line or in millions", async () => {
  const mebibytes = 64;
  // Nine of these make one line of 576 MiB, more than a string in V8 can hold.
  const endless = Buffer.alloc(mebibytes * 1024 * 1024, "x");
  const lines = await readLines(...Array<Buffer>(9).fill(endless), "\nnext\n");
  expect(lines).toEqual([`0 ${"x".repeat(4000)}`, "1 next"]);

  const many = await readLines("y\n".repeat(1_000_000), "end");
  expect(many).toHaveLength(1000);
  expect(many.at(-1)).toBe("1000000 end");
});
