/*
 * Checks reading, uploading and following files, with a real client on one side and a fake line on
 * the other that records what is sent and plays the daemon. Reads are fed through `transfer` as
 * binary frames, or through a prepared answer that holds the content itself. Uploads are driven by
 * fake timers, because each chunk waits for a timer before it goes out. A test therefore has to
 * move the clock to make progress, and checks the frames recorded so far between its steps.
 */
import { fromByteArray } from "base64-js";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createConnectedClient, createTestClient, type FakeLine } from "../../../tests/fakes/daemon-line.ts";
import {
  decodeFileTransferFrame,
  encodeFileTransferFrame,
  FileTransferOpcode,
} from "../../protocol/wire/file-transfer-frame.ts";
import { binaryFileKind } from "./explorer-file.ts";

// The clock starts at 0, so an upload without a `modifiedAt` of its own gets exactly the
// `modifiedAt` constant below.
beforeEach(() => void vi.useFakeTimers({ now: 0 }));
afterEach(() => void vi.useRealTimers());

const { FileBegin, FileChunk, FileEnd } = FileTransferOpcode;
const modifiedAt = "1970-01-01T00:00:00.000Z";
/**
 * An answer with neither content nor a reason; tests spread it and fill in the one field they
 * need.
 */
const noFile = { cwd: "/w", path: "a", mode: "file", directory: null, file: null, error: null };

/** Sends the chunks as a file of `size` bytes. */
function transfer(line: FakeLine, size: number, chunks: number[][]) {
  // Two stray frames come first: a chunk for "r" before its begin, and a begin for another
  // request. Neither may disturb the read, so the byte 9 must not turn up in the result.
  const requestId = "r";
  const metadata = { mime: "text/plain", size, encoding: "utf-8", modifiedAt, revision: "1" };
  line.receive(encodeFileTransferFrame({ opcode: FileChunk, requestId, payload: Uint8Array.of(9) }));
  line.receive(encodeFileTransferFrame({ opcode: FileBegin, requestId: "another", metadata }));
  line.receive(encodeFileTransferFrame({ opcode: FileBegin, requestId, metadata }));
  for (const chunk of chunks) {
    line.receive(encodeFileTransferFrame({ opcode: FileChunk, requestId, payload: Uint8Array.from(chunk) }));
  }
  line.receive(encodeFileTransferFrame({ opcode: FileEnd, requestId }));
}

test("a file arrives in binary frames", async () => {
  const { client, line } = createConnectedClient();
  const file = client.readFile("/w", "a", "r", 3);
  expect(line.sent()).toEqual([
    {
      type: "file_explorer_request",
      requestId: "r",
      cwd: "/w",
      path: "a",
      mode: "file",
      acceptBinary: true,
      maxBytes: 3,
    },
  ]);
  // Size 3 is just within the limit of 3 bytes, and the chunks of 2 and 1 bytes must be joined in
  // order.
  transfer(line, 3, [[1, 2], [3]]);
  const bytes = Uint8Array.of(1, 2, 3);
  const read = { bytes, mime: "text/plain", size: 3, path: "a", kind: "text", modifiedAt, revision: "1" };
  await expect(file).resolves.toEqual(read);
});

test("a file on a slow line has time for as long as something of it comes", async () => {
  const { client, line } = createConnectedClient();
  // A pong each second keeps the line lively while the file itself is slow.
  setInterval(() => line.receive('{"type":"pong"}'), 1000);
  const file = client.readFile("/w", "a", "r");
  const metadata = { mime: "text/plain", size: 1, encoding: "utf-8", modifiedAt };
  for (const frame of [
    { opcode: FileBegin, requestId: "r", metadata },
    { opcode: FileChunk, requestId: "r", payload: Uint8Array.of(1) },
    { opcode: FileEnd, requestId: "r" },
  ]) {
    // The read lasts 150 seconds in all, but no more than 50 pass without a frame of the file, and
    // each frame has to buy it more time.
    await vi.advanceTimersByTimeAsync(50_000);
    line.receive(encodeFileTransferFrame(frame));
  }
  await expect(file).resolves.toMatchObject({ size: 1 });
});

test.each<[string, number, number[][], error: string]>([
  ["cut short", 3, [[1, 2]], "The file did not arrive whole. Try again."],
  ["too long", 1, [[1, 2]], "The file did not arrive whole. Try again."],
  ["said to be huge", 2 ** 52, [], "The file did not arrive whole. Try again."],
  ["larger than wanted", 5, [[1, 2, 3, 4, 5]], "File is too large to display"],
])("a file that is %s is not handed over", async (_, size, chunks, error) => {
  const { client, line } = createConnectedClient();
  // Just the row of size 5 gets a limit, 4, which it exceeds by one byte. The others pass 0, which
  // does not act as a limit: they fail because the bytes received differ from the size announced,
  // such as 2 of 3.
  const file = client.readFile("/w", "a", "r", size === 5 ? 4 : 0);
  transfer(line, size, chunks);
  await expect(file).rejects.toThrow(error);
});

// Text becomes its UTF-8 bytes, so "é" gives 195 and 169; base64 is decoded; without content the
// bytes are empty and the type falls back to a general one.
test.each([
  [
    { encoding: "utf-8", content: "é", mimeType: "text/x" },
    { bytes: Uint8Array.of(195, 169), mime: "text/x" },
  ],
  [{ encoding: "base64", content: fromByteArray(Uint8Array.of(0, 255)) }, { bytes: Uint8Array.of(0, 255) }],
  [{ encoding: "none" }, { bytes: new Uint8Array(), mime: "application/octet-stream" }],
])("an older daemon sends the file in its answer: %o", async (content, result) => {
  const { client, line } = createConnectedClient();
  // Size 7 matches none of the contents, which shows that the size is taken from the answer and
  // not counted from the bytes. The path also stays "./a", though "a" was asked for.
  const file = { path: "./a", kind: "binary", size: 7, modifiedAt };
  line.answer("file_explorer_response", { ...noFile, file: { ...file, ...content } });
  await expect(client.readFile("/w", "a")).resolves.toMatchObject({ ...file, ...result });
});

test("without a file, a list or a reason, reading fails all the same", async () => {
  const { client, line } = createConnectedClient();
  // One prepared answer serves both calls below, until the next `answer` for the same type
  // replaces it.
  line.answer("file_explorer_response", noFile);
  await expect(client.readFile("/w", "a")).rejects.toThrow("File unavailable.");
  await expect(client.listDirectory("/w")).rejects.toThrow("Directory listing unavailable.");
  line.answer("file_explorer_response", { ...noFile, error: "Gone" });
  await expect(client.readFile("/w", "a")).rejects.toThrow("Gone");
});

// An image type wins over the encoding. After that, either a UTF-8 encoding or a textual type is
// enough for text, and what has neither is binary.
test.each([
  ["image/png", "utf-8", "image"],
  ["application/octet-stream", "utf-8", "text"],
  ["application/json", "binary", "text"],
  ["text/plain", "binary", "text"],
  ["application/octet-stream", "binary", "binary"],
])("%s in %s is shown as %s", (mime, encoding, kind) => expect(binaryFileKind(mime, encoding)).toBe(kind));

/**
 * 300,000 bytes make two full chunks of 131,072 and a rest of 37,856.
 */
const upload = { bytes: new Uint8Array(300_000).buffer, fileName: "a.bin", mimeType: "x/y", requestId: "r" };
const uploaded = { file: null, error: null };
/**
 * Fires the one timer an upload is waiting on, then yields once so that the code after its `await`
 * can run and send the next chunk.
 */
async function turn() {
  vi.advanceTimersToNextTimer();
  await Promise.resolve();
}
const sentFrames = (line: FakeLine) => line.binaryFrames.map((bytes) => decodeFileTransferFrame(bytes)!);

test("an upload goes out in chunks, one a turn", async () => {
  const { client, line } = createConnectedClient();
  const answer = client.uploadFile(upload);
  const request = { type: "file.upload.request", requestId: "r", fileName: "a.bin", mimeType: "x/y" };
  // No time has passed yet: the request and the begin frame leave before the upload first waits.
  expect(line.sent()).toEqual([{ ...request, size: 300_000, modifiedAt }]);
  expect(sentFrames(line)).toEqual([
    {
      opcode: FileBegin,
      requestId: "r",
      metadata: { mime: "x/y", size: 300_000, encoding: "binary", modifiedAt, fileName: "a.bin" },
    },
  ]);
  await turn();
  expect(line.binaryFrames.length).toBe(2);
  await vi.advanceTimersByTimeAsync(10);
  // Frames without a payload show their opcode instead, so one list proves both the sizes and the
  // order.
  const sizes = sentFrames(line).map((frame) => ("payload" in frame ? frame.payload.length : frame.opcode));
  expect(sizes).toEqual([FileBegin, 131_072, 131_072, 37_856, FileEnd]);
  line.say({ type: "file.upload.response", payload: { requestId: "r", ...uploaded } });
  await expect(answer).resolves.toEqual({ requestId: "r", ...uploaded });
});

test("a large upload takes as long as a slow line needs, and has ever less on its way", async () => {
  const { client, line } = createConnectedClient();
  setInterval(() => line.receive('{"type":"pong"}'), 1000);
  // Six chunks of 128 KiB make 768 KiB, the last sum in the list. The steps between the sums are
  // 128, 64, 32, 16 and 16 KiB: each stage is half the one before, down to 16.
  const answer = client.uploadFile({ ...upload, bytes: new Uint8Array(6 * 131_072) });
  for (const kilobytes of [512, 640, 704, 736, 752, 768]) {
    await vi.advanceTimersByTimeAsync(40_000);
    const sizes = sentFrames(line).map((frame) => ("payload" in frame ? frame.payload.length : 0));
    expect(sizes.reduce((sum, size) => sum + size)).toBe(kilobytes * 1024);
    // The pong has to carry the id of the newest ping to let the next stage go. The bare pongs of
    // the interval have no id and do not move the sum.
    const { requestId } = line.sent("ping").at(-1)!;
    line.say({ type: "pong", payload: { requestId, serverReceivedAt: 1, serverSentAt: 2 } });
  }
  await vi.advanceTimersByTimeAsync(40_000);
  expect(sentFrames(line).at(-1)).toEqual({ opcode: FileEnd, requestId: "r" });
  line.say({ type: "file.upload.response", payload: { requestId: "r", ...uploaded } });
  await expect(answer).resolves.toMatchObject(uploaded);
});

// An answer with an error still resolves, and the caller reads the error from it; a lost
// connection rejects.
test.each<[string, (line: FakeLine) => void, settles: "resolves" | "rejects", result: object]>([
  [
    "the daemon has answered",
    (line) => line.say({ type: "file.upload.response", payload: { requestId: "r", ...uploaded, error: "Full" } }),
    "resolves",
    { error: "Full" },
  ],
  ["the connection is lost", (line) => line.drop(), "rejects", { code: "DAEMON_CONNECTION_LOST" }],
])("an upload stops once %s", async (_, happen, settles, result) => {
  const { client, line } = createConnectedClient();
  const answer = client.uploadFile(upload);
  await turn();
  happen(line);
  // Both are awaited together, since the upload sits in a fake timer and cannot settle until the
  // clock moves. The expectation is also attached first, so that a rejection finds its handler.
  await Promise.all([expect(answer)[settles].toMatchObject(result), vi.advanceTimersByTimeAsync(10)]);
  // The begin frame and the first chunk went out before the event, and nothing may follow them.
  expect(line.binaryFrames.length).toBe(2);
});

test.each([
  [false, "Transport not connected (status: connecting)"],
  [true, "Connection changed during file upload"],
])("an upload does not wait for a connection, and leaves nothing behind", async (suppressSendErrors, error) => {
  const { client, line } = createTestClient({ suppressSendErrors });
  await Promise.all([
    expect(client.uploadFile(upload)).rejects.toThrow("Transport not connected (status: idle)"),
    vi.advanceTimersByTimeAsync(0),
  ]);
  // Not awaited, because the connection stays in "connecting" until the line introduces itself
  // below.
  void client.connect();
  await expect(client.uploadFile(upload)).rejects.toThrow(error);
  line().introduce();
  // Once connected, nothing may go out late: a request that had been queued would reach the daemon
  // without its frames.
  expect([line().sent(), line().binaryFrames]).toEqual([[], []]);
});

const version = (size: number) => ({ status: "ready", cwd: "/w", path: "a", size, modifiedAt });

test("whoever follows a file is given its state, and hears of every later one, also after a gap", async () => {
  const { client, line, lines } = createConnectedClient();
  const heard: unknown[] = [];
  // The size doubles as the subscription id, so the first subscription is "1" and the one after
  // the gap is "3".
  const answer = (to: FakeLine, size: number) =>
    to.answer("fs.file.subscribe.response", { subscriptionId: `${size}`, initial: version(size) });
  answer(line, 1);
  const { initial } = await client.subscribeFile({ cwd: "/w", path: "a" }, (later) => heard.push(later));
  line.say({ type: "fs.file.update", payload: { subscriptionId: "1", version: version(2) } });
  line.drop();
  await vi.advanceTimersByTimeAsync(1500);
  // Prepared before the new line introduces itself, so that the renewed subscription finds its
  // answer. Its initial state, size 3, reaches the listener as a later version.
  answer(lines[1]!, 3);
  lines[1]!.introduce();
  expect([initial, ...heard]).toEqual([version(1), version(2), version(3)]);
});
