import { chacha20poly1305 } from "@noble/ciphers/chacha.js";
import { concatBytes, utf8ToBytes } from "@noble/ciphers/utils.js";
import { x25519 } from "@noble/curves/ed25519.js";
import { hkdf } from "@noble/hashes/hkdf.js";
import { sha256 } from "@noble/hashes/sha2.js";
import { randomBytes } from "../../base/random.ts";

// Pattern NK of the Noise Protocol Framework: the initiator knows the responder's public key beforehand, and nobody
// else can answer. Both handshake messages have an empty payload. The framework's limit of 65535 bytes a message is not
// kept: the cipher doesn't need it, and the sockets that carry the messages have limits of their own.

export interface KeyPair {
  secretKey: Uint8Array;
  publicKey: Uint8Array;
}

export function newKeyPair(): KeyPair {
  return keyPairOf(randomBytes(32));
}

export function keyPairOf(secretKey: Uint8Array): KeyPair {
  return { secretKey, publicKey: x25519.getPublicKey(secretKey) };
}

/** The messages of one direction. Their count is the nonce: each can be read once, in its place, or not at all. */
export class CipherState {
  readonly #key: Uint8Array;
  #count = 0;

  constructor(key: Uint8Array) {
    this.#key = key;
  }

  encrypt(plain: Uint8Array, associated?: Uint8Array): Uint8Array {
    const sealed = this.#cipher(associated).encrypt(plain);
    this.#count += 1;
    return sealed;
  }

  /** Throws, and goes on waiting for it, when this is not the very next message, whole and unchanged. */
  decrypt(sealed: Uint8Array, associated?: Uint8Array): Uint8Array {
    const plain = this.#cipher(associated).decrypt(sealed);
    this.#count += 1;
    return plain;
  }

  #cipher(associated?: Uint8Array) {
    const nonce = new DataView(new ArrayBuffer(12));
    nonce.setUint32(4, this.#count, true);
    nonce.setUint32(8, this.#count / 2 ** 32, true);
    return chacha20poly1305(this.#key, new Uint8Array(nonce.buffer), associated);
  }
}

export interface NoiseSession {
  sending: CipherState;
  receiving: CipherState;
}

/** All that both ends have seen and agreed on, mixed into a hash and a key. */
class Handshake {
  #hash: Uint8Array = utf8ToBytes("Noise_NK_25519_ChaChaPoly_SHA256");
  #chainingKey = this.#hash;

  constructor(responderKey: Uint8Array) {
    this.#mixHash(new Uint8Array()); // the prologue
    this.#mixHash(responderKey);
  }

  write(ephemeralKey: Uint8Array, secret: Uint8Array): Uint8Array {
    const payload = this.#agree(ephemeralKey, secret).encrypt(new Uint8Array(), this.#hash);
    this.#mixHash(payload);
    return concatBytes(ephemeralKey, payload);
  }

  /** Returns the other end's ephemeral key. */
  read(message: Uint8Array, secretWith: (ephemeralKey: Uint8Array) => Uint8Array): Uint8Array {
    const ephemeralKey = message.subarray(0, 32);
    const payload = message.subarray(32);
    this.#agree(ephemeralKey, secretWith(ephemeralKey)).decrypt(payload, this.#hash);
    this.#mixHash(payload);
    return ephemeralKey;
  }

  /** The initiator's direction first. */
  split(): [CipherState, CipherState] {
    const [first, second] = this.#derive(new Uint8Array());
    return [new CipherState(first), new CipherState(second)];
  }

  #agree(ephemeralKey: Uint8Array, secret: Uint8Array): CipherState {
    this.#mixHash(ephemeralKey);
    const [chainingKey, key] = this.#derive(secret);
    this.#chainingKey = chainingKey;
    return new CipherState(key);
  }

  #mixHash(data: Uint8Array): void {
    this.#hash = sha256(concatBytes(this.#hash, data));
  }

  #derive(secret: Uint8Array): [Uint8Array, Uint8Array] {
    const keys = hkdf(sha256, secret, this.#chainingKey, undefined, 64);
    return [keys.subarray(0, 32), keys.subarray(32)];
  }
}

/** `finish` takes the responder's answer, and throws when it comes from anyone else. */
export function startHandshake(responderKey: Uint8Array): {
  message: Uint8Array;
  finish: (reply: Uint8Array) => NoiseSession;
} {
  const handshake = new Handshake(responderKey);
  const own = newKeyPair();
  return {
    message: handshake.write(own.publicKey, x25519.getSharedSecret(own.secretKey, responderKey)),
    finish(reply) {
      handshake.read(reply, (key) => x25519.getSharedSecret(own.secretKey, key));
      const [sending, receiving] = handshake.split();
      return { sending, receiving };
    },
  };
}

/** Throws when the message was not made for this key. */
export function answerHandshake(keyPair: KeyPair, message: Uint8Array): { reply: Uint8Array; session: NoiseSession } {
  const handshake = new Handshake(keyPair.publicKey);
  const initiatorKey = handshake.read(message, (key) => x25519.getSharedSecret(keyPair.secretKey, key));
  const own = newKeyPair();
  const reply = handshake.write(own.publicKey, x25519.getSharedSecret(own.secretKey, initiatorKey));
  const [receiving, sending] = handshake.split();
  return { reply, session: { sending, receiving } };
}
