/*
 * Puts an encrypted line on top of a fake relay and plays the daemon with the other half of the
 * handshake. Each test completes or spoils the handshake, then compares everything the line
 * reported, in order, with what should have come through.
 */
import { expect, test, vi } from "vitest";
import { createTestLogger, FakeLine } from "../../../tests/fakes/daemon-line.ts";
import { answerGreeting } from "../../protocol/wire/encrypted-channel.ts";
import { newKeyPair } from "../../protocol/wire/noise-nk.ts";
import { createRelayE2eeTransportFactory } from "./relay-transport.ts";

const keyPair = newKeyPair();
/**
 * The line is given only the public half, in base64; the whole pair stays here to answer the
 * greeting.
 */
const daemonPublicKeyB64 = btoa(String.fromCharCode(...keyPair.publicKey));

async function openEncryptedLine() {
  const relay = new FakeLine({ url: "wss://relay", headers: {} });
  const line = createRelayE2eeTransportFactory({
    baseFactory: () => relay,
    daemonPublicKeyB64,
    logger: createTestLogger(),
  })(relay.options);
  const heard: unknown[] = [];
  line.onOpen(() => heard.push("open"));
  line.onMessage((message) => heard.push(message));
  line.onClose((event) => heard.push(event));
  relay.open();
  // The cipher module is loaded only once the relay opens, so the greeting exists only after that
  // import has settled.
  await vi.dynamicImportSettled();
  return { relay, line, heard, greeting: relay.binaryFrames[0]! };
}

const failure = { reason: "End-to-end encryption failed" };

test("an encrypted line opens once the daemon has answered, and carries texts and bytes both ways", async () => {
  const { relay, line, heard, greeting } = await openEncryptedLine();
  expect(() => line.send("too early")).toThrow("not open");
  expect(heard).toEqual([]);
  const { reply, channel } = answerGreeting(keyPair, greeting);
  // Passes the bare buffer, where other tests pass the byte array: both kinds must be understood.
  relay.receive(reply.buffer);
  relay.receive(channel.seal("hello"));
  relay.receive(channel.seal(Uint8Array.of(1, 2)));
  expect(heard).toEqual(["open", "hello", Uint8Array.of(1, 2)]);
  line.send("secret");
  // Frame 0 was the greeting, so the sealed text is frame 1.
  expect(channel.open(relay.binaryFrames[1]!)).toBe("secret");
});

// Each row gives the tampering and what is heard after "open". A repeated frame is read once and
// fails the second time; with swapped frames the first to arrive fails already, so neither text is
// heard.
test.each<[string, (relay: FakeLine, frames: Uint8Array[]) => void, unknown[]]>([
  ["repeated", (relay, [first]) => (relay.receive(first), relay.receive(first)), ["1", failure]],
  ["swapped", (relay, [first, second]) => (relay.receive(second), relay.receive(first)), [failure]],
  ["replaced by a plain one", (relay) => relay.receive("1"), [failure]],
])("a frame that the relay has %s ends the line", async (_, meddle, expected) => {
  const { relay, line, heard, greeting } = await openEncryptedLine();
  const { reply, channel } = answerGreeting(keyPair, greeting);
  relay.receive(reply);
  meddle(relay, [channel.seal("1"), channel.seal("2")]);
  // Neither this well-formed frame nor the drop below may add anything: the failure is reported
  // once and is the last event.
  relay.receive(channel.seal("3"));
  relay.drop();
  expect(heard).toEqual(["open", ...expected]);
  expect(relay.closedWith).toBeDefined();
  expect(() => line.send("more")).toThrow("not open");
});

test("a daemon without the key cannot open the line", async () => {
  const { relay, heard } = await openEncryptedLine();
  // These bytes arrive where the daemon's answer is expected but were not made with its key, so
  // the line fails without having reported that it is open.
  relay.receive(new Uint8Array(48));
  expect(heard).toEqual([failure]);
});
