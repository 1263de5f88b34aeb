/*
 * Checks the encrypted line between client and daemon at two levels. The first test fixes the
 * random keys and compares the handshake and the first message each way with known bytes. The
 * others use fresh keys through `connect`, and check that frames keep their kind and that anything
 * altered, out of order or from the wrong end throws.
 */
import { bytesToHex, hexToBytes } from "@noble/ciphers/utils.js";
import { fromByteArray } from "base64-js";
import { expect, test, vi } from "vitest";
import * as random from "../../base/random.ts";
import { answerGreeting, greetDaemon } from "./encrypted-channel.ts";
import { answerHandshake, newKeyPair, startHandshake } from "./noise-nk.ts";

// `spy` keeps the real function in place, so only the values queued below are fixed and later key
// pairs are random again.
vi.mock("../../base/random.ts", { spy: true });

test("speaks Noise_NK_25519_ChaChaPoly_SHA256 as other implementations do", () => {
  // Each queued value serves one key pair, so it must be queued right before the call that draws
  // it: the daemon's lasting key, then the client's ephemeral key, then the daemon's.
  const next = vi.mocked(random.randomBytes);
  const daemon = hexToBytes("0102030405060708090a0b0c0d0e0f101112131415161718191a1b1c1d1e1f20");
  next.mockReturnValueOnce(daemon);
  const keyPair = newKeyPair();
  next.mockReturnValueOnce(hexToBytes("202122232425262728292a2b2c2d2e2f303132333435363738393a3b3c3d3e3f"));
  const client = startHandshake(keyPair.publicKey);
  next.mockReturnValueOnce(hexToBytes("4142434445464748494a4b4c4d4e4f505152535455565758595a5b5c5d5e5f60"));
  const { reply, session } = answerHandshake(keyPair, client.message);
  const clientSession = client.finish(reply);
  const up = clientSession.sending.encrypt(hexToBytes("79656c6c6f777375626d6172696e65"));
  const down = session.sending.encrypt(hexToBytes("7375626d6172696e6579656c6c6f77"));

  // Both handshake messages have 48 bytes: a 32-byte public key and a 16-byte tag. The 15-byte
  // texts grow to 31.
  expect([client.message, reply, up, down].map(bytesToHex)).toEqual([
    "358072d6365880d1aeea329adf9121383851ed21a28e3b75e965d0d2cd166254bb9e8fd1c92e99737291c111956e17ab",
    "64b101b1d0be5a8704bd078f9895001fc03e8e9f9522f188dd128d9846d48466d97cd906e611b305ce4c22ffd315b750",
    "9cfd3ddea89d9f445475098f834e572ec4a8c5e9be740dd92831ef6cf6fd9e",
    "5db2eb7c7b37b33cd42fd321e05d9048c9be3efa0ae3a8c76724307e7562ff",
  ]);
});

function connect() {
  const keyPair = newKeyPair();
  const client = greetDaemon(fromByteArray(keyPair.publicKey));
  const { reply, channel } = answerGreeting(keyPair, client.greeting);
  return { client: client.finish(reply), daemon: channel };
}

test("carries texts and bytes, each as what it was", () => {
  const { client, daemon } = connect();
  // Starts with "{" like the text below, so only the kind byte inside the sealed frame can tell
  // the two apart.
  const bytes = Uint8Array.of(123, 0, 255);
  expect(daemon.open(client.seal("{déjà vu 🎉}"))).toBe("{déjà vu 🎉}");
  expect(daemon.open(client.seal(bytes))).toEqual(bytes);
  expect(client.open(daemon.seal(""))).toBe("");
});

// The message count is the nonce. When the first frame is repeated, it opens at count 0 and fails
// at count 1; when it is left out, the second was sealed at 1 but is opened at 0.
test.each<[string, (frames: Uint8Array[]) => Uint8Array[]]>([
  ["repeated", ([first]) => [first!, first!]],
  ["left out", ([, second]) => [second!]],
  ["swapped", ([first, second]) => [second!, first!]],
  ["changed", ([first]) => [first!.with(0, first![0]! ^ 1)]],
  ["cut short", ([first]) => [first!.subarray(0, -1)]],
])("a frame that was %s on its way ends the reading", (_how, tamper) => {
  const { client, daemon } = connect();
  const frames = tamper([client.seal("one"), client.seal("two")]);
  expect(() => frames.map((frame) => daemon.open(frame))).toThrow("invalid tag");
});

test("nobody but the daemon can answer, and a client's own frames can't be sent back to it", () => {
  const keyPair = newKeyPair();
  const client = greetDaemon(fromByteArray(keyPair.publicKey));
  expect(() => answerGreeting(newKeyPair(), client.greeting)).toThrow("invalid tag");
  const stranger = greetDaemon(fromByteArray(keyPair.publicKey));
  // The right daemon made this reply, but for the stranger's greeting, so the client's hash and
  // keys differ.
  expect(() => client.finish(answerGreeting(keyPair, stranger.greeting).reply)).toThrow("invalid tag");
  const line = connect();
  // Each direction has its own key.
  expect(() => line.client.open(line.client.seal("one"))).toThrow("invalid tag");
});
