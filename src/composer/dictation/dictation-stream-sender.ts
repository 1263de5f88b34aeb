import type { DaemonClient } from "@/client/daemon-client";
import { i18n } from "@/i18n/i18n";
import type { SessionOutboundMessage } from "@/protocol/session-messages";
import { generateMessageId } from "@/session/timeline/message-id";

export type DictationStreamClient = Pick<
  DaemonClient,
  | "isConnected"
  | "subscribeRawMessages"
  | "startDictationStream"
  | "sendDictationStreamChunk"
  | "finishDictationStream"
  | "cancelDictationStream"
>;

export interface DictationStreamSenderOptions {
  client: DictationStreamClient | null;
  format: string;
  createDictationId?: () => string;
}

/** So that a long recording that is sent again does not hold up the screen. */
const CHUNKS_PER_TURN = 128;
/** How long the host may take to acknowledge anything more, in milliseconds. */
const LONGEST_SILENCE = 30_000;

/**
 * Brings one recording to the host whole and in order. It keeps all of it until it is told to forget it: whenever the
 * line or the client has changed, a fresh stream gets everything again from the start.
 */
export class DictationStreamSender {
  readonly #format: string;
  readonly #createDictationId: () => string;
  #client: DictationStreamClient | null = null;
  #leaveClient: (() => void) | undefined;
  #segments: string[] = [];

  /** Of the stream there is; null without one. */
  #dictationId: string | null = null;
  #isReady = false;
  /** The next segment to send on it. */
  #sendSeq = 0;
  #acknowledgedSeq = -1;
  #starting: Promise<void> | null = null;
  #flushTimer: ReturnType<typeof setTimeout> | undefined;
  /** Called when the host has more of the recording, or when the stream ends. */
  #waiters: (() => void)[] = [];

  constructor({ client, format, createDictationId = generateMessageId }: DictationStreamSenderOptions) {
    this.#format = format;
    this.#createDictationId = createDictationId;
    this.setClient(client);
  }

  /** Another client gets the whole recording anew, with the next stream. */
  setClient(client: DictationStreamClient | null): void {
    if (client === this.#client) return;
    this.#leaveClient?.();
    this.resetStreamForReplay();
    this.#client = client;
    this.#leaveClient = client?.subscribeRawMessages((message) => this.#takeAcknowledgement(message));
  }

  getDictationId(): string | null {
    return this.#dictationId;
  }

  /** The number of the last segment; -1 when there is none. */
  getFinalSeq(): number {
    return this.#segments.length - 1;
  }

  hasSegments(): boolean {
    return this.#segments.length > 0;
  }

  /** The recording will go out all the same: on another stream, or with the next connection. */
  hasAnotherWay(): boolean {
    return this.#dictationId !== null || !this.#client?.isConnected;
  }

  /** Forgets the recording. */
  clearAll(): void {
    this.resetStreamForReplay();
    this.#segments = [];
  }

  /** Leaves the stream without a word to the host; the recording stays. */
  resetStreamForReplay(): void {
    clearTimeout(this.#flushTimer);
    this.#flushTimer = undefined;
    this.#starting = null;
    this.#beginStream(null);
    this.#wakeWaiters();
  }

  /** While there is no connection the segment waits with the others. */
  enqueueSegment(segment: string): void {
    this.#segments.push(segment);
    if (!this.#client?.isConnected) return;
    if (this.#dictationId !== null) this.flush();
    else if (!this.#starting) {
      this.restartStream("enqueue").catch((error: unknown) =>
        console.error("[DictationStreamSender] Failed to start stream from enqueue", error),
      );
    }
  }

  /** Sends what it can in one go, and the rest a moment later. Gives back how many segments went out. */
  flush(): number {
    const client = this.#client;
    if (!client?.isConnected || this.#dictationId === null || !this.#isReady) {
      if (!client?.isConnected && this.#sendSeq < this.#segments.length) this.resetStreamForReplay();
      return 0;
    }
    const start = this.#sendSeq;
    const end = Math.min(this.#segments.length, start + CHUNKS_PER_TURN);
    while (this.#sendSeq < end) {
      try {
        client.sendDictationStreamChunk(this.#dictationId, this.#sendSeq, this.#segments[this.#sendSeq]!, this.#format);
      } catch {
        const sent = this.#sendSeq - start;
        this.resetStreamForReplay(); // The line is gone: the next stream gets it all.
        return sent;
      }
      this.#sendSeq += 1;
    }
    if (this.#sendSeq === this.#segments.length) this.#wakeWaiters();
    else {
      this.#flushTimer ??= setTimeout(() => {
        this.#flushTimer = undefined;
        this.flush();
      }, 0);
    }
    return end - start;
  }

  /**
   * Sends all of the recording on a fresh stream. Resolves when the host takes it; without a connection at once. The
   * reason only helps in reading traces.
   */
  restartStream(_reason: "start" | "reconnect" | "enqueue" | "finalize"): Promise<void> {
    const client = this.#client;
    if (!client?.isConnected) return Promise.resolve();
    const id = this.#createDictationId();
    this.#beginStream(id);
    const starting = this.#start(client, id).finally(() => {
      if (this.#starting === starting) this.#starting = null;
    });
    this.#starting = starting;
    return starting;
  }

  /** Gives the text of the whole recording once the host has every segment of it. */
  async finish(finalSeq: number) {
    const client = this.#client;
    if (!client) throw new Error(i18n.t("common.errors.daemonClientUnavailable"));
    if (!client.isConnected) throw new Error(i18n.t("common.errors.daemonClientDisconnected"));
    if (this.#dictationId === null) await this.restartStream("finalize");
    await this.#starting;
    const id = this.#dictationId;
    if (id === null || !this.#isReady) throw new Error("Failed to start dictation stream");
    this.flush();
    await this.#waitForDelivery(id, finalSeq);
    return client.finishDictationStream(id, finalSeq);
  }

  /** Tells the host that nothing will come of the stream. The recording stays. */
  cancel(): void {
    try {
      if (this.#client?.isConnected && this.#dictationId !== null) {
        this.#client.cancelDictationStream(this.#dictationId);
      }
    } finally {
      this.resetStreamForReplay();
    }
  }

  dispose(): void {
    this.setClient(null);
  }

  #beginStream(id: string | null): void {
    this.#dictationId = id;
    this.#isReady = false;
    this.#sendSeq = 0;
    this.#acknowledgedSeq = -1;
  }

  async #start(client: DictationStreamClient, id: string): Promise<void> {
    try {
      await client.startDictationStream(id, this.#format);
    } catch (error) {
      if (this.#dictationId === id) {
        this.#beginStream(null);
        this.#wakeWaiters();
      }
      throw error;
    }
    // Another stream may have taken its place meanwhile.
    if (this.#dictationId !== id) return;
    this.#isReady = true;
    this.flush();
  }

  #takeAcknowledgement(message: SessionOutboundMessage): void {
    if (message.type !== "dictation_stream_ack") return;
    const { dictationId, ackSeq } = message.payload;
    if (dictationId !== this.#dictationId || ackSeq <= this.#acknowledgedSeq) return;
    this.#acknowledgedSeq = ackSeq;
    this.#wakeWaiters();
  }

  async #waitForDelivery(id: string, finalSeq: number): Promise<void> {
    while (this.#sendSeq < this.#segments.length || this.#acknowledgedSeq < finalSeq) {
      if (!this.#client?.isConnected || this.#dictationId !== id) throw new Error("Failed to flush dictation stream");
      await this.#waitForProgress();
    }
  }

  async #waitForProgress(): Promise<void> {
    const isTimedOut = await new Promise<boolean>((resolve) => {
      const timer = setTimeout(() => resolve(true), LONGEST_SILENCE);
      this.#waiters.push(() => {
        clearTimeout(timer);
        resolve(false);
      });
    });
    if (!isTimedOut) return;
    this.resetStreamForReplay();
    throw new Error("Timed out waiting for dictation stream delivery");
  }

  #wakeWaiters(): void {
    for (const wake of this.#waiters.splice(0)) wake();
  }
}
