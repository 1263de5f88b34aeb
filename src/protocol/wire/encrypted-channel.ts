import { bytesToUtf8, utf8ToBytes } from "@noble/ciphers/utils.js";
import { toByteArray } from "base64-js";
import { answerHandshake, startHandshake, type KeyPair, type NoiseSession } from "./noise-nk.ts";

// How client and daemon talk through a relay: a binary frame each way to agree on keys, then every frame encrypted.
// There is no going back to plain frames: whatever cannot be read ends the connection.

const textFrame = 1;
const binaryFrame = 2;

/** One end of an encrypted line, once both ends have agreed on its keys. */
export class EncryptedChannel {
  readonly #session: NoiseSession;

  constructor(session: NoiseSession) {
    this.#session = session;
  }

  seal(frame: string | Uint8Array): Uint8Array {
    const content = typeof frame === "string" ? utf8ToBytes(frame) : frame;
    const plain = new Uint8Array(content.length + 1);
    plain[0] = typeof frame === "string" ? textFrame : binaryFrame;
    plain.set(content, 1);
    return this.#session.sending.encrypt(plain);
  }

  /** Throws when a frame was changed, repeated, swapped or left out on its way. Close the line then. */
  open(sealed: Uint8Array): string | Uint8Array {
    const plain = this.#session.receiving.decrypt(sealed);
    const content = plain.subarray(1);
    return plain[0] === textFrame ? bytesToUtf8(content) : content;
  }
}

/** The client's side: send `greeting` first, and give the first frame that comes back to `finish`. */
export function greetDaemon(daemonPublicKeyB64: string): {
  greeting: Uint8Array;
  /** Throws when the answer is not the daemon's. */
  finish: (reply: Uint8Array) => EncryptedChannel;
} {
  const handshake = startHandshake(toByteArray(daemonPublicKeyB64));
  return { greeting: handshake.message, finish: (reply) => new EncryptedChannel(handshake.finish(reply)) };
}

/** The daemon's side: answers a client's greeting, and throws when it was made for another daemon. */
export function answerGreeting(
  keyPair: KeyPair,
  greeting: Uint8Array,
): { reply: Uint8Array; channel: EncryptedChannel } {
  const { reply, session } = answerHandshake(keyPair, greeting);
  return { reply, channel: new EncryptedChannel(session) };
}
