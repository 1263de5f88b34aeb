import type { Text } from "@codemirror/state";
import { toErrorMessage } from "@/base/error-message";
import { Listeners } from "@/base/listeners";
import { DaemonConnectionError, RequestNotSentError } from "@/client/errors";
import type { FileVersion, FileWriteResult } from "@/protocol/file-messages";
import { FileText, textOfMark, type KnownText } from "../code/file-text";
import { SaveClock } from "./save-clock";
import type { UnsavedText } from "./unsaved-text";

export type ReadyFileVersion = Extract<FileVersion, { status: "ready" }>;

/** A text file as the host holds it. */
export interface EditorFile {
  /** Without the byte order mark. */
  content: FileText;
  hasBom: boolean;
  version: ReadyFileVersion;
}

/** What is known of the file on the host at one moment. */
export type FileEditorObservation = { status: "ready"; file: EditorFile } | Exclude<FileVersion, ReadyFileVersion>;

/** Tells of every change of the file that others make. */
export interface FileObservationSource {
  subscribe: (listener: () => void) => () => void;
  refresh: () => void;
  /** The same object until there is news. */
  getObservation: () => FileEditorObservation | null;
}

/** The host's side of the file. Reading and writing fail where the host does not answer. */
export interface FileEditorSession {
  /** Writes nothing when the file is no longer the expected one. */
  write: (change: {
    content: string;
    expectedModifiedAt: string;
    expectedRevision?: string | undefined;
  }) => Promise<FileWriteResult>;
  read: () => Promise<FileEditorObservation>;
  /** Resolves once the host can be asked again: now, or when the line is back. False when the host has been given up. */
  whenOnline: () => Promise<boolean>;
}

export interface FileEditorSnapshot {
  status: "clean" | "dirty" | "saving" | "conflict" | "error";
  content: FileText;
  /** The host does not have this text, or will not once a write under way has ended. */
  modified: boolean;
  /** On which the text is based. */
  version: ReadyFileVersion;
  /** The latest that is known of the host. */
  observedVersion: FileVersion;
  /** Why the text could not be saved, or the file not be checked. */
  error: string | null;
}

interface SentText<Content extends KnownText = KnownText> {
  content: Content;
  hasBom: boolean;
  expected: ReadyFileVersion;
}

type WriteOutcome =
  | { status: "written"; version: ReadyFileVersion }
  | { status: "error"; error: string; isLineLost?: boolean }
  /** The file was no longer the expected one. */
  | { status: "refused"; found: FileEditorObservation };

const BYTE_ORDER_MARK = "\uFEFF";

/**
 * The text of a file that a person edits while agents may do the same. It saves itself a moment after the last key, one
 * write at a time, and only over what it knows of the host's file; everything else is a conflict for the person to settle.
 * Where the answer to a write is lost, the file itself tells later whether it was carried out.
 */
export class FileEditorModel {
  readonly #session: FileEditorSession;
  readonly #listeners = new Listeners();
  #snapshot: FileEditorSnapshot;
  /** What the host holds in `version`. */
  #saved: { content: KnownText; hasBom: boolean };
  #observed: FileEditorObservation | null;
  #lastObservation: FileEditorObservation | null = null;

  readonly #clock = new SaveClock(() => void this.save());
  /** The write that is under way. */
  #writing: { sent: SentText<FileText>; ended: Promise<void> } | null = null;
  /** The last news that came during a write. It is judged afterwards. */
  #held: FileEditorObservation | null = null;
  /** Writes without an answer: the host may hold one of these texts, or get it yet. */
  #inDoubt: readonly SentText[] = [];
  /** Versions that our own writes have replaced. A slow read can still come with one of them. */
  readonly #replaced = new Set<string>();
  #isLooking = false;

  #source: { refresh: () => void; unsubscribe: () => void } | null = null;
  #isReloadWanted = false;
  #isDisposed = false;

  constructor({ file, session }: { file: EditorFile; session: FileEditorSession }) {
    this.#session = session;
    this.#saved = file;
    this.#observed = { status: "ready", file };
    this.#snapshot = snapshotOf(file);
  }

  /** Goes on with a text that an earlier life of the app could not save. */
  static restore(unsaved: UnsavedText, session: FileEditorSession): FileEditorModel {
    const { hasBom, version } = unsaved;
    const model = new FileEditorModel({ file: { content: FileText.of(unsaved.content), hasBom, version }, session });
    model.#observed = null;
    model.#saved = { content: textOfMark(unsaved.basis), hasBom };
    model.#inDoubt = unsaved.sent.map(({ mark, expected }) => ({ content: textOfMark(mark), hasBom, expected }));
    model.#snapshot = { ...model.#snapshot, status: "dirty", modified: true };
    model.#scheduleSave();
    return model;
  }

  readonly subscribe = (listener: () => void): (() => void) => this.#listeners.add(listener);
  readonly getSnapshot = (): FileEditorSnapshot => this.#snapshot;

  /** Whether nothing would be lost if this model were gone. */
  get isSettled(): boolean {
    return !this.#snapshot.modified && !this.#writing;
  }

  /** Whether the person has been asked, and nothing has spoken for the text since. */
  get isHeldBack(): boolean {
    return this.#clock.isHeldBack;
  }

  /** What `restore` goes on from. Null when nothing would be lost. */
  getUnsaved(): UnsavedText | null {
    if (this.isSettled) return null;
    const { content, version } = this.#snapshot;
    const sent = this.#getSent().map(({ content: { mark }, expected }) => ({ mark, expected }));
    return { content: content.toString(), hasBom: this.#saved.hasBom, version, basis: this.#saved.content.mark, sent };
  }

  /** Takes the place of an earlier source. */
  connectFileObservations(source: FileObservationSource): void {
    this.disconnectFileObservations();
    const receive = () => {
      const observation = source.getObservation();
      if (observation) this.receiveFileObservation(observation);
    };
    this.#source = { refresh: () => source.refresh(), unsubscribe: source.subscribe(receive) };
    receive();
  }

  disconnectFileObservations(): void {
    this.#source?.unsubscribe();
    this.#source = null;
  }

  /** Takes the whole text as it is now. */
  edit(lines: Text): void {
    const { content: before, status } = this.#snapshot;
    if (this.#isDisposed || lines === before.lines || lines.eq(before.lines)) return;
    this.#isReloadWanted = false;
    this.#clock.goOn();
    const content = before.withLines(lines);
    const modified = this.#isModified(content);
    this.#publish({ content, modified, error: null, status: status === "conflict" ? status : statusOf(modified) });
    this.#scheduleSave();
  }

  /** Settles with the write. Does nothing when there is nothing to save, or a conflict to settle first. */
  readonly save = async (): Promise<void> => {
    const { status } = this.#snapshot;
    if (this.#isDisposed) return;
    if (this.#writing) {
      this.#clock.owe();
      return this.#writing.ended;
    }
    if (status !== "dirty" && status !== "error") return;
    const { observedVersion } = this.#snapshot;
    if (observedVersion.status === "ready") return this.#write(observedVersion);
    this.#enterConflict(observedVersion);
  };

  /** Saves at once what would be saved in a moment. */
  flush(): void {
    if (this.#clock.isRunning) void this.save();
  }

  /** In a conflict with another's change, puts this text in its place. */
  async overwrite(): Promise<void> {
    const { status, observedVersion } = this.#snapshot;
    if (this.#isDisposed || status !== "conflict" || observedVersion.status !== "ready") return;
    return this.#write(observedVersion);
  }

  /** Gives up the text for that of the host. */
  reload(): void {
    if (this.#isDisposed) return;
    if (this.#observed?.status === "ready") return this.#apply(this.#observed.file);
    this.#isReloadWanted = true;
    if (this.#source) this.#source.refresh();
    else void this.#look();
  }

  /** Holds back the next save. The returned function lets it go on; a key does so too. */
  readonly suspendAutosave = (): (() => void) => {
    const goOn = this.#clock.holdBack();
    return () => {
      if (goOn()) this.#scheduleSave();
    };
  };

  /** Nothing is saved any more. */
  dispose(): void {
    this.#isDisposed = true;
    this.#writing = null;
    this.#clock.stop();
    this.disconnectFileObservations();
  }

  receiveFileObservation(observation: FileEditorObservation): void {
    if (this.#isDisposed || observation === this.#lastObservation) return;
    this.#lastObservation = observation;
    const { version } = observation.status === "ready" ? observation.file : { version: observation };
    // Read before our last write, or the old file was put back: only another look can tell.
    if (this.#replaced.has(versionKeyOf(version))) void this.#look();
    else this.#judge(observation, version);
  }

  #judge(observation: FileEditorObservation, version: FileVersion): void {
    const { status, modified, observedVersion: before } = this.#snapshot;
    this.#observed = observation;
    this.#publish({ observedVersion: version });
    if (this.#writing) {
      this.#held = observation;
      return;
    }
    if (observation.status !== "ready" || version.status !== "ready") {
      this.#isReloadWanted = false;
      return this.#enterConflict(version);
    }
    const { file } = observation;
    if (this.#isReloadWanted) return this.#apply(file);
    const hasLanded = this.#inDoubt.some(({ content }) => content.equals(file.content));
    this.#inDoubt = hasLanded ? [] : this.#inDoubt.filter(({ expected }) => isSameVersion(expected, version));
    const isAgreed = hasLanded || this.#snapshot.content.equals(file.content);
    if (isAgreed || this.#saved.content.equals(file.content)) return this.#adopt(file, isAgreed);
    // A file that is replaced can be away for a moment.
    const wasAway = status === "conflict" && before.status !== "ready";
    if (status === "clean" || (wasAway && !modified)) return this.#apply(file);
    this.#enterConflict(version);
  }

  /** Asks the host what the file is now, beside what the source tells. */
  async #look(): Promise<void> {
    if (this.#isLooking) return;
    this.#isLooking = true;
    const saved = this.#saved;
    let found: FileEditorObservation | null = null;
    try {
      found = await this.#session.read();
    } catch {
      // Without an answer there is no news. The source tells of a file that cannot be read.
    }
    this.#isLooking = false;
    if (this.#isDisposed || !found) return;
    if (saved === this.#saved) this.#receiveFresh(found);
    else this.receiveFileObservation(found);
  }

  /** Takes what was read after our last write. */
  #receiveFresh(observation: FileEditorObservation): void {
    if (observation.status === "ready") this.#replaced.delete(versionKeyOf(observation.file.version));
    this.#receiveAgain(observation);
  }

  #write(expected: ReadyFileVersion): Promise<void> {
    this.#clock.settle();
    const { content } = this.#snapshot;
    const sent = { content, hasBom: this.#saved.hasBom, expected };
    this.#held = null;
    const writing = { sent, ended: Promise.resolve() };
    this.#writing = writing;
    this.#publish({ status: "saving", error: null });
    writing.ended = this.#send(sent, () => this.#writing === writing);
    return writing.ended;
  }

  async #send(sent: SentText<FileText>, isCurrent: () => boolean): Promise<void> {
    const outcome = await this.#askToWrite(sent);
    if (!isCurrent()) return;
    const held = this.#held;
    this.#writing = null;
    this.#held = null;
    if (outcome.status === "written") this.#written(sent, outcome.version, held);
    else {
      const modified = this.#isModified();
      if (outcome.status === "error") {
        this.#publish({ status: "error", modified, error: outcome.error });
        if (outcome.isLineLost) void this.#saveOnceOnline();
      } else {
        this.#publish({ status: statusOf(modified), modified });
        this.#clock.owe();
      }
      if (outcome.status === "refused") {
        this.#receiveFresh(outcome.found);
        // The file may be back since the host has missed it.
        if (held && outcome.found.status !== "ready") void this.#look();
      } else if (held) this.#receiveAgain(held);
    }
    if (this.#clock.isOwed) await this.save();
  }

  async #saveOnceOnline(): Promise<void> {
    const isOnline = await this.#session.whenOnline();
    if (isOnline && !this.#isDisposed && this.#snapshot.status === "error") this.#clock.start();
  }

  async #askToWrite(sent: SentText<FileText>): Promise<WriteOutcome> {
    const { content, hasBom, expected } = sent;
    const { cwd, path } = expected;
    let result: FileWriteResult;
    try {
      result = await this.#session.write({
        content: (hasBom ? BYTE_ORDER_MARK : "") + content.toString(),
        expectedModifiedAt: expected.modifiedAt,
        expectedRevision: expected.revision,
      });
    } catch (error) {
      if (!(error instanceof RequestNotSentError)) this.#inDoubt = [...this.#inDoubt, sent];
      return describeFailure(error);
    }
    if (result.status === "error") return result;
    if (result.status === "written") {
      const { size, modifiedAt, revision } = result;
      return { status: "written", version: { status: "ready", cwd, path, size, modifiedAt, revision } };
    }
    if (result.version.status !== "ready") return { status: "refused", found: result.version };
    // Only the text tells whether there is a conflict: the file may have been touched and not changed, or have the text
    // of a write whose answer was lost.
    try {
      return { status: "refused", found: await this.#session.read() };
    } catch (error) {
      return describeFailure(error);
    }
  }

  #receiveAgain(observation: FileEditorObservation): void {
    this.#lastObservation = null;
    this.receiveFileObservation(observation);
  }

  #written(sent: SentText<FileText>, version: ReadyFileVersion, held: FileEditorObservation | null): void {
    this.#saved = sent;
    this.#inDoubt = [];
    this.#replaced.add(versionKeyOf(sent.expected));
    const isEcho =
      held?.status === "ready" &&
      (isSameVersion(held.file.version, version) ||
        (held.file.hasBom === sent.hasBom && held.file.content.equals(sent.content)));
    const isFromBefore = held?.status === "ready" && isSameVersion(held.file.version, sent.expected);
    const modified = this.#isModified();
    if (held && !isEcho && !isFromBefore) {
      this.#observed = held;
      this.#publish({ version, modified });
      return this.#enterConflict(held.status === "ready" ? held.file.version : held);
    }
    const latest = isEcho ? held.file.version : version;
    this.#observed = { status: "ready", file: { content: sent.content, hasBom: sent.hasBom, version: latest } };
    this.#publish({ status: statusOf(modified), modified, version: latest, observedVersion: latest, error: null });
    if (modified && !this.#clock.isRunning) this.#scheduleSave();
  }

  /** Shows the host's text in place of this one. */
  #apply(file: EditorFile): void {
    this.#clock.stop();
    this.#isReloadWanted = false;
    if (this.#writing) this.#inDoubt = [...this.#inDoubt, this.#writing.sent];
    this.#writing = null;
    this.#saved = file;
    this.#observed = { status: "ready", file };
    this.#publish(snapshotOf(file));
  }

  /** The host has the text that it was thought to have. */
  #adopt(file: EditorFile, isAgreed: boolean): void {
    this.#saved = file;
    const { status, error } = this.#snapshot;
    const { version } = file;
    const modified = this.#isModified();
    const isOver = status === "conflict" || isAgreed;
    this.#publish({
      status: isOver ? statusOf(modified) : status,
      error: isOver ? null : error,
      modified,
      version,
      observedVersion: version,
    });
    this.#scheduleSave();
  }

  #enterConflict(version: FileVersion): void {
    this.#clock.stop();
    const error = version.status === "error" ? version.error : null;
    this.#publish({ status: "conflict", modified: this.#isModified(), observedVersion: version, error });
  }

  #isModified(content = this.#snapshot.content): boolean {
    return !this.#saved.content.equals(content) || this.#getSent().some((sent) => !sent.content.equals(content));
  }

  /** What the host may get yet, or have got. */
  #getSent(): readonly SentText[] {
    return this.#writing ? [...this.#inDoubt, this.#writing.sent] : this.#inDoubt;
  }

  /** After a pause in typing, if there is anything to save. */
  #scheduleSave(): void {
    const { status } = this.#snapshot;
    // Another attempt may be due already.
    if (status === "error") return;
    this.#clock.stop();
    if (status === "dirty") this.#clock.start();
  }

  #publish(change: Partial<FileEditorSnapshot>): void {
    this.#snapshot = { ...this.#snapshot, ...change };
    this.#listeners.call();
  }
}

function describeFailure(error: unknown): WriteOutcome {
  return { status: "error", error: toErrorMessage(error), isLineLost: error instanceof DaemonConnectionError };
}

const statusOf = (modified: boolean) => (modified ? "dirty" : "clean");

function snapshotOf({ content, version }: EditorFile): FileEditorSnapshot {
  return { status: "clean", content, modified: false, version, observedVersion: version, error: null };
}

function versionKeyOf(version: FileVersion): string {
  if (version.status !== "ready") return version.status;
  return [version.modifiedAt, version.size, version.revision].join(" ");
}

function isSameVersion(one: ReadyFileVersion, other: ReadyFileVersion): boolean {
  return versionKeyOf(one) === versionKeyOf(other);
}

export type FileConflictCallout = { kind: "changed"; canOverwrite: boolean } | { kind: "deleted" | "checkFailed" };

/** Which conflict there is to settle. */
export function getFileConflictCallout({
  status,
  modified,
  observedVersion,
}: Pick<FileEditorSnapshot, "status" | "modified" | "observedVersion">): FileConflictCallout | null {
  if (status !== "conflict") return null;
  if (observedVersion.status === "ready") return { kind: "changed", canOverwrite: modified };
  return { kind: observedVersion.status === "missing" ? "deleted" : "checkFailed" };
}
