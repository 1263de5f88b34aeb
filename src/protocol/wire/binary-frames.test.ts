/*
 * Sends file and terminal frames through their encoders and decoders, and checks that what comes
 * out equals what went in. Each valid frame is also given to the other family's decoder, which
 * must return undefined. Broken input must give undefined from both decoders instead of throwing.
 */
import { utf8ToBytes } from "@noble/ciphers/utils.js";
import { expect, test } from "vitest";
import {
  decodeFileTransferFrame,
  encodeFileTransferFrame,
  FileTransferOpcode,
  type FileTransferFrame,
} from "./file-transfer-frame.ts";
import {
  decodeTerminalStreamFrame,
  encodeTerminalStreamFrame,
  TerminalStreamOpcode,
  type TerminalStreamFrame,
} from "./terminal-stream-frame.ts";

const { FileBegin, FileChunk, FileEnd } = FileTransferOpcode;
const metadata = { mime: "text/plain", size: 3, encoding: "utf-8", modifiedAt: "2026-01-01T00:00:00.000Z" };
const screen = { rows: 1, cols: 1, grid: [[{ char: "é" }]], scrollback: [], cursor: { row: 0, col: 0 } };
/**
 * 123 is "{" and 255 never occurs in UTF-8, so a payload that was taken for JSON or text on its
 * way would not survive.
 */
const payload = Uint8Array.of(123, 0, 255);

/** As a socket may hand it over: a part of a larger buffer. */
function inLargerBuffer(bytes: Uint8Array): Uint8Array {
  // The frame starts at offset 5 among bytes of 7. A decoder that read the underlying buffer from
  // 0, ignoring the view's offset, would find family 7.
  const buffer = new Uint8Array(bytes.length + 9).fill(7);
  buffer.set(bytes, 5);
  return buffer.subarray(5, 5 + bytes.length);
}

// The length of 300 needs both length bytes: 1 * 256 + 44. "é" is one character but two bytes, so
// the length has to count bytes.
test.each<FileTransferFrame>([
  { opcode: FileBegin, requestId: "é-1", metadata },
  { opcode: FileChunk, requestId: "r".repeat(300), payload },
  { opcode: FileEnd, requestId: "" },
])("a file frame arrives as it was sent: %o", (frame) => {
  const bytes = inLargerBuffer(encodeFileTransferFrame(frame));
  expect(decodeFileTransferFrame(bytes)).toEqual(frame);
  expect(decodeTerminalStreamFrame(bytes)).toBeUndefined();
});

test.each<TerminalStreamFrame>([
  { opcode: TerminalStreamOpcode.Output, slot: 255, data: payload },
  { opcode: TerminalStreamOpcode.Restore, slot: 0, data: new Uint8Array() },
  { opcode: TerminalStreamOpcode.Snapshot, slot: 1, state: screen },
])("a terminal frame arrives as it was sent: %o", (frame) => {
  const bytes = inLargerBuffer(encodeTerminalStreamFrame(frame));
  expect(decodeTerminalStreamFrame(bytes)).toEqual(frame);
  expect(decodeFileTransferFrame(bytes)).toBeUndefined();
});

/**
 * The encoder doesn't check the metadata, so a bad size gets into a frame and the decoder's schema
 * has to refuse it.
 */
const begin = (size: number) =>
  encodeFileTransferFrame({ opcode: FileBegin, requestId: "r", metadata: { ...metadata, size } });

// The cut request id announces 7 bytes but has 6, so the frame is 10 bytes long where 11 are
// needed. The cut metadata lacks its closing brace.
test.each<[string, Uint8Array]>([
  ["nothing", new Uint8Array()],
  ["a text", utf8ToBytes('{"type":"pong"}')],
  ["a cut request id", encodeFileTransferFrame({ opcode: FileEnd, requestId: "request" }).subarray(0, -1)],
  ["cut metadata", begin(3).subarray(0, -1)],
  ["a size below zero", begin(-1)],
  ["half a byte", begin(0.5)],
  ["an unknown opcode", Uint8Array.of(1, 9, 0, 0)],
  ["a terminal frame without a slot", Uint8Array.of(2, 1)],
  ["a cut snapshot", Uint8Array.of(2, 2, 0, 123)],
])("%s is no frame", (_what, bytes) => {
  expect([decodeFileTransferFrame(bytes), decodeTerminalStreamFrame(bytes)]).toEqual([undefined, undefined]);
});
