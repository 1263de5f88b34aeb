import { toErrorMessage } from "@/base/error-message";
import { Listeners } from "@/base/listeners";
import { DaemonConnectionError } from "@/client/errors";
import type { FileReadResult } from "@/client/files/explorer-file";
import type { FileVersion } from "@/protocol/file-messages";
import type { ReadyFileVersion } from "./file-editor-model";

export interface FileReadTarget {
  cwd: string;
  path: string;
}

export interface LiveFileSession {
  /** Tells of every change, and once more after the line was away. */
  subscribe: (
    target: FileReadTarget,
    onVersion: (version: FileVersion) => void,
  ) => Promise<{ initial: FileVersion; unsubscribe: () => void }>;
  read: (target: FileReadTarget) => Promise<FileReadResult>;
}

export type LiveFileObservation =
  | { status: "ready"; file: FileReadResult; version: ReadyFileVersion }
  | Exclude<FileVersion, ReadyFileVersion>;

/** `requested`: the person asked for it. */
export type LiveFileReadState =
  | { status: "idle" }
  | { status: "pending"; requested: boolean }
  | { status: "error"; error: string };

export interface LiveFileSnapshot {
  observation: LiveFileObservation | null;
  read: LiveFileReadState;
}

const initialSnapshot: LiveFileSnapshot = { observation: null, read: { status: "idle" } };

interface Read {
  requested: boolean;
  /** The file has changed since it began. */
  isOutdated: boolean;
  /** The read that is to follow this one. */
  next: { requested: boolean } | null;
}

interface Opened {
  session: LiveFileSession;
  target: FileReadTarget;
  liveUpdates: boolean;
  /** Null also while it is asked for, and after the host has refused. */
  unsubscribe: (() => void) | null;
  isSubscribing: boolean;
  /** The read that is under way. */
  read: Read | null;
  /** Announced, and not yet read. */
  candidate: FileVersion | null;
}

/**
 * Keeps the latest content of a file of a host at hand. However often the file changes, one read is under way and one
 * more waits at the most.
 */
export class LiveFileModel {
  readonly #listeners = new Listeners();
  #snapshot = initialSnapshot;
  /** Another object with each opening: what belongs to an earlier one counts no longer. */
  #opened: Opened | null = null;

  readonly subscribe = (listener: () => void): (() => void) => this.#listeners.add(listener);
  readonly getSnapshot = (): LiveFileSnapshot => this.#snapshot;
  readonly getObservation = (): LiveFileObservation | null => this.#snapshot.observation;

  /** Takes the place of an earlier opening. */
  open(options: { session: LiveFileSession; target: FileReadTarget; liveUpdates: boolean }): void {
    this.close();
    const opened: Opened = { ...options, unsubscribe: null, isSubscribing: false, read: null, candidate: null };
    this.#opened = opened;
    // The subscription's first version brings the first read.
    if (opened.liveUpdates) void this.#follow(opened);
    else this.#schedule(opened, false);
  }

  close(): void {
    this.#opened?.unsubscribe?.();
    this.#opened = null;
    this.#publish(initialSnapshot);
  }

  /** Reads the file because the person wants it. Also asks anew for updates that the host has refused. */
  readonly refresh = (): void => {
    const opened = this.#opened;
    if (!opened) return;
    if (opened.liveUpdates && !opened.unsubscribe && !opened.isSubscribing) void this.#follow(opened);
    this.#schedule(opened, true);
  };

  async #follow(opened: Opened): Promise<void> {
    opened.isSubscribing = true;
    let hasVersion = false;
    const announce = (version: FileVersion) => {
      hasVersion = true;
      if (this.#opened !== opened) return;
      opened.candidate = version;
      if (opened.read) opened.read.isOutdated = true;
      this.#schedule(opened, false);
    };
    try {
      const { initial, unsubscribe } = await opened.session.subscribe(opened.target, announce);
      if (this.#opened !== opened) return unsubscribe();
      opened.unsubscribe = unsubscribe;
      if (!hasVersion) announce(initial);
    } catch {
      // Without updates the file is read once, and whenever the person asks for it.
      if (this.#opened === opened) this.#schedule(opened, false);
    } finally {
      opened.isSubscribing = false;
    }
  }

  #schedule(opened: Opened, requested: boolean): void {
    const { read } = opened;
    if (!read) return void this.#read(opened, requested);
    read.next = { requested: requested || read.next?.requested === true };
    if (!requested || read.requested) return;
    read.requested = true;
    this.#publish({ ...this.#snapshot, read: { status: "pending", requested } });
  }

  async #read(opened: Opened, requested: boolean): Promise<void> {
    const read: Read = { requested, isOutdated: false, next: null };
    opened.read = read;
    this.#publish({ ...this.#snapshot, read: { status: "pending", requested } });
    let file: FileReadResult | null = null;
    let failure: unknown;
    try {
      file = await opened.session.read(opened.target);
    } catch (error) {
      failure = error;
    }
    if (this.#opened !== opened) return;
    opened.read = null;
    const { next } = read;
    if (read.isOutdated) {
      // A log can grow faster than it is read: something of it is better than nothing.
      if (file && !this.#snapshot.observation) this.#observe(opened.target, file);
      return void this.#read(opened, read.requested || next?.requested === true);
    }
    if (file) this.#observe(opened.target, file);
    // A lost connection says nothing about the file, which is opened anew when the connection is back.
    else if (!isLineLost(failure)) this.#fail(opened, toErrorMessage(failure));
    opened.candidate = null;
    if (next) void this.#read(opened, next.requested);
  }

  #observe(target: FileReadTarget, file: FileReadResult): void {
    const observation = { status: "ready", file, version: readyVersion(target, file) } as const;
    this.#publish({ observation, read: { status: "idle" } });
  }

  #fail({ target: { cwd, path }, candidate }: Opened, error: string): void {
    const isKnown = candidate !== null && candidate.status !== "ready";
    const observation = isKnown ? candidate : ({ status: "error", cwd, path, error } as const);
    this.#publish({ observation, read: { status: "error", error } });
  }

  #publish(snapshot: LiveFileSnapshot): void {
    if (snapshot === this.#snapshot) return;
    this.#snapshot = snapshot;
    this.#listeners.call();
  }
}

function isLineLost(error: unknown): boolean {
  return error instanceof DaemonConnectionError && error.code === "DAEMON_CONNECTION_LOST";
}

export function readyVersion(
  { cwd, path }: FileReadTarget,
  { size, modifiedAt, revision }: Pick<FileReadResult, "size" | "modifiedAt" | "revision">,
): ReadyFileVersion {
  return { status: "ready", cwd, path, size, modifiedAt, revision };
}
