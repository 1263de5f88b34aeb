import { join } from "node:path";
import { Worker } from "node:worker_threads";
import { describeWatchFailure, type WatchFailure } from "./watch-failure.ts";

export interface WatchOrder {
  id: number;
  /** Without it, the watch ends. */
  root?: string;
  /** The paths of what is not worth watching. */
  ignored?: readonly string[];
}

export interface WatchNews {
  id: number;
  failure?: WatchFailure;
}

interface FolderEvents {
  /** Something in it may be different. The first call comes as soon as it is watched. */
  changed: () => void;
  /** Nothing more is heard of it. */
  failed: (failure: WatchFailure) => void;
}

/**
 * Watches folders with all that is in them, in a thread of its own: a branch that is checked out or a program that is
 * built can bring a hundred thousand events, which would hold up every answer of the daemon.
 */
export class FolderWatch {
  readonly #watched = new Map<number, FolderEvents>();
  #worker: Worker | undefined;
  #lastId = 0;

  /** Gives back what ends it. */
  add(root: string, ignored: readonly string[], events: FolderEvents): () => void {
    const id = ++this.#lastId;
    this.#watched.set(id, events);
    this.#worker ??= this.#start();
    this.#worker.postMessage({ id, root, ignored } satisfies WatchOrder);
    return () => {
      if (!this.#watched.delete(id)) return;
      this.#worker?.postMessage({ id } satisfies WatchOrder);
      if (this.#watched.size === 0) this.#stop();
    };
  }

  #start(): Worker {
    const worker = new Worker(join(import.meta.dirname, "main.ts"), {
      execArgv: ["--disable-warning=MODULE_TYPELESS_PACKAGE_JSON"],
    });
    worker.unref();
    worker.on("message", ({ id, failure }: WatchNews) => {
      const events = this.#watched.get(id);
      if (!failure) return events?.changed();
      this.#watched.delete(id);
      events?.failed(failure);
      if (this.#watched.size === 0) this.#stop();
    });
    worker.on("error", (error) => this.#worker === worker && this.#lose(error));
    return worker;
  }

  #stop(): void {
    void this.#worker?.terminate();
    this.#worker = undefined;
  }

  #lose(error: unknown): void {
    this.#worker = undefined;
    const lost = [...this.#watched.values()];
    this.#watched.clear();
    for (const { failed } of lost) failed(describeWatchFailure(error));
  }
}
