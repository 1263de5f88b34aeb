/*
 * Wraps a transport so that its frames pass a relay, either with the headers stripped or encrypted
 * end to end. An encrypted line moves through three steps: once the base opens, `greet` sends the
 * greeting and keeps `finish`; the first answer turns `finish` into `channel`, and only then is
 * the line reported as open; from there on the channel seals and opens the frames. An error on the
 * way goes to `giveUp`, which closes the line for good.
 */
import { Listeners } from "../../base/listeners.ts";
import type { EncryptedChannel } from "../../protocol/wire/encrypted-channel.ts";
import type { DaemonClientLogger } from "../client-log.ts";
import type { DaemonTransport, DaemonTransportFactory } from "./daemon-transport.ts";
import { asUint8Array } from "./frame-data.ts";

/** A relay learns nothing but its own address: what proves who we are travels encrypted, inside the hello. */
export function createRelayTransportFactory(baseFactory: DaemonTransportFactory): DaemonTransportFactory {
  // Only the address is passed on; headers and protocols are left out.
  return ({ url }) => baseFactory({ url, headers: {} });
}

interface RelayE2eeOptions {
  baseFactory: DaemonTransportFactory;
  daemonPublicKeyB64: string;
  logger: DaemonClientLogger;
}

/** Speaks with the daemon through a relay that can read nothing. Closes at the first frame that is not as it was sent. */
export function createRelayE2eeTransportFactory(options: RelayE2eeOptions): DaemonTransportFactory {
  return (transportOptions) => encrypt(options.baseFactory(transportOptions), options);
}

function encrypt(base: DaemonTransport, { daemonPublicKeyB64, logger }: RelayE2eeOptions): DaemonTransport {
  const opened = new Listeners();
  const closed = new Listeners<unknown>();
  const messages = new Listeners<unknown>();
  let finish: ((reply: Uint8Array) => EncryptedChannel) | undefined;
  let channel: EncryptedChannel | undefined;
  // Set by a close from either side or by a failure. It stops a greeting that is still loading and
  // keeps a failure from being reported after the end.
  let isOver = false;

  async function greet(): Promise<void> {
    // The ciphers are large, and most lines go through no relay.
    const { greetDaemon } = await import("../../protocol/wire/encrypted-channel.ts");
    // The line may have closed while the module was loading.
    if (isOver) return;
    const greeted = greetDaemon(daemonPublicKeyB64);
    // Stored before the greeting is sent, so an answer finds it however soon it comes.
    finish = greeted.finish;
    base.send(greeted.greeting);
  }

  /** Nothing for the daemon's answer to the greeting. */
  function read(data: unknown): string | Uint8Array | undefined {
    const sealed = asUint8Array(data);
    if (!sealed) throw new Error("Plain text on an encrypted line");
    // Once there is a channel, each frame is taken as sealed data; one that cannot be opened
    // throws, and the line ends.
    if (channel) return channel.open(sealed);
    if (!finish) throw new Error("An answer before the greeting");
    channel = finish(sealed);
    return undefined;
  }

  function giveUp(error: unknown): void {
    if (isOver) return;
    isOver = true;
    // Has to come before the base is closed. Otherwise its close event would be passed on as well,
    // and listeners would hear of two closes.
    for (const stop of listening) stop();
    // From here on `send` throws.
    channel = undefined;
    const reason = "End-to-end encryption failed";
    logger.error({ err: error }, reason);
    base.close(1008, reason);
    closed.call({ reason });
  }

  const listening = [
    base.onOpen(() => void greet().catch(giveUp)),
    base.onClose((event) => {
      isOver = true;
      closed.call(event);
    }),
    base.onMessage((data) => {
      let frame: string | Uint8Array | undefined;
      try {
        frame = read(data);
      } catch (error) {
        return giveUp(error);
      }
      // `read` gives undefined only for the answer that completes the handshake, so this is the
      // moment when the line can be used.
      if (frame === undefined) opened.call();
      else messages.call(frame);
    }),
  ];

  return {
    send(frame) {
      if (!channel) throw new Error("The encrypted line is not open");
      base.send(channel.seal(frame));
    },
    close(code, reason) {
      // The base listeners stay in place here, so the base's close event still reaches the
      // `onClose` callbacks.
      isOver = true;
      base.close(code, reason);
    },
    onOpen: (callback) => opened.add(callback),
    onClose: (callback) => closed.add(callback),
    onError: (callback) => base.onError(callback),
    onMessage: (callback) => messages.add(callback),
  };
}
