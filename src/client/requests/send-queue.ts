import { createDeferred } from "../../base/deferred.ts";
import { DaemonConnectionError } from "../errors.ts";

const QUEUE_TIMEOUT_MS = 60_000;

interface QueuedSend {
  send(): void;
  reject(error: Error): void;
  timer: ReturnType<typeof setTimeout>;
}

/** What is to be sent once the connection being made is ready, in order. */
export class SendQueue {
  #queue: QueuedSend[] = [];

  /** Settles with what `send` does when its turn comes. */
  add(send: () => void): Promise<void> {
    const { promise, resolve, reject } = createDeferred();
    const entry: QueuedSend = {
      send() {
        try {
          resolve(send());
        } catch (error) {
          reject(error);
        }
      },
      reject,
      timer: setTimeout(() => {
        this.#queue = this.#queue.filter((other) => other !== entry);
        const text = "Timed out waiting for connection to send message";
        reject(new DaemonConnectionError(text, "DAEMON_REQUEST_TIMEOUT"));
      }, QUEUE_TIMEOUT_MS),
    };
    this.#queue.push(entry);
    return promise;
  }

  /** `isReady` is asked before each: sending one can end the connection. */
  flush(isReady: () => boolean): void {
    for (const entry of this.#take()) {
      if (isReady()) entry.send();
      else entry.reject(new DaemonConnectionError("Connection lost before message could be sent"));
    }
  }

  reject(error: Error): void {
    for (const entry of this.#take()) entry.reject(error);
  }

  #take(): QueuedSend[] {
    const queue = this.#queue;
    this.#queue = [];
    for (const { timer } of queue) clearTimeout(timer);
    return queue;
  }
}
