import { Text } from "@codemirror/state";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { DaemonConnectionError } from "@/client/errors";
import type { FileReadResult } from "@/client/files/explorer-file";
import type { FileVersion, FileWriteResult } from "@/protocol/file-messages";
import { createDice } from "../../../tests/fakes/dice";
import { FileEditorModel, type FileEditorSession } from "./file-editor-model";
import { createFileObservationSource, toFileEditorObservation } from "./file-observation-source";
import { LiveFileModel } from "./live-file-model";

const PLAYS = Number(process.env["FILE_PLAYS"] ?? 500);
const FIRST_SEED = Number(process.env["FILE_SEED"] ?? 1);
const STEPS = 60;

const target = { cwd: "/w", path: "a.txt" };

/** A person types into a file on a slow and lossy line, while an agent may change it too. */
class Play {
  readonly steps: string[] = [];
  readonly #dice: ReturnType<typeof createDice>;
  readonly #hasAgent: boolean;
  /** The file on the host; null while it is deleted. */
  #disk: string | null = "begin\n";
  #version = 1;
  /** Requests on their way to the host, and answers on their way back. */
  #line: { arrive: () => void; lose: () => void }[] = [];
  readonly #watching = new Set<(version: FileVersion) => void>();
  readonly #live = new LiveFileModel();
  readonly #editor: FileEditorModel;
  /** All that has stood on the person's screen: what is replaced by a save must be among it. */
  readonly #seen = new Set<string | null>();
  /** All that has ever been on the disk: what goes from the screen by itself must be among it. */
  readonly #kept = new Set<string | null>();
  /** Texts on their way to the host: while there are any, the editor must not say that all is saved. */
  readonly #underway = new Set<string>();
  #shown = "";
  #isTyping = false;
  #fault: string | undefined;
  #isOverwriting = false;
  #typed = 0;

  constructor(seed: number) {
    this.#dice = createDice(seed);
    this.#hasAgent = this.#dice.roll(2) === 0;
    const first = toFileEditorObservation(target, this.#readDisk());
    if (first.status !== "ready") throw new Error("There is no file to begin with.");
    this.#editor = new FileEditorModel({ file: first.file, session: this.#createSession() });
    this.#keep();
    this.#shown = first.file.content.toString();
    this.#look();
    this.#editor.subscribe(() => this.#look());
    this.#editor.connectFileObservations(createFileObservationSource(this.#live));
  }

  async run(): Promise<void> {
    this.#open();
    for (let step = 0; step < STEPS; step += 1) await this.#step();
    await this.#settle();
    const { status, content } = this.#editor.getSnapshot();
    if (status !== "clean" || content.toString() !== this.#disk)
      throw new Error(`At the end it is ${status}: ${content.toString()}\nOn the disk: ${this.#disk}`);
    this.#editor.dispose();
    this.#live.close();
  }

  async #step(): Promise<void> {
    const roll = this.#dice.roll(100);
    if (roll < 30) this.#type();
    else if (roll < 33) this.#undo();
    else if (roll < 60) this.#travel();
    else if (roll < 64) this.#loseLine();
    else if (roll < 68) void this.#editor.save();
    else if (roll < 70) this.#live.refresh();
    else if (roll < 72) this.#open();
    else if (roll < 80) {
      if (this.#hasAgent) this.#act();
    } else {
      this.steps.push("time passes");
      await vi.advanceTimersByTimeAsync(this.#dice.pick([100, 800]));
    }
    await vi.advanceTimersByTimeAsync(0);
    const { status, modified } = this.#editor.getSnapshot();
    if (!this.#hasAgent) {
      if (status === "conflict") this.#fault ??= "There is a conflict with nobody.";
      if (!modified && [...this.#underway].some((text) => text !== this.#shown))
        this.#fault ??= "Another text than the one on screen is still to be saved.";
    }
    if (this.#fault) throw new Error(this.#fault);
  }

  #edit(text: string): void {
    this.#isTyping = true;
    this.#editor.edit(Text.of(text.split("\n")));
    this.#isTyping = false;
  }

  #type(): void {
    this.#typed += 1;
    this.steps.push(`type ${this.#typed}`);
    this.#edit(`${this.#editor.getSnapshot().content.toString()}p${this.#typed} `);
  }

  #undo(): void {
    this.steps.push("undo");
    this.#edit(
      this.#editor
        .getSnapshot()
        .content.toString()
        .replace(/p\d+ $/, ""),
    );
  }

  /** The agent changes the file, touches it, deletes it or puts it back. */
  #act(): void {
    const deed = this.#dice.pick(["change", "change", "touch", "delete"]);
    this.steps.push(`agent: ${deed}`);
    if (deed === "delete") this.#disk = null;
    else if (deed === "change" || this.#disk === null) this.#disk = `a${this.#version} ${this.#disk ?? "new "}`;
    this.#changed();
  }

  #changed(): void {
    this.#version += 1;
    this.#keep();
    const version = this.#currentVersion();
    for (const announce of this.#watching) this.#line.push({ arrive: () => announce(version), lose: () => {} });
  }

  #keep(): void {
    this.#kept.add(this.#disk);
  }

  #look(): void {
    const text = this.#editor.getSnapshot().content.toString();
    if (text !== this.#shown && !this.#isTyping && !this.#kept.has(this.#shown)) this.#fault ??= `Lost: ${this.#shown}`;
    this.#shown = text;
    this.#seen.add(text);
  }

  #currentVersion(): FileVersion {
    if (this.#disk === null) return { ...target, status: "missing" };
    const revision = String(this.#version);
    return { ...target, status: "ready", size: this.#disk.length, modifiedAt: revision, revision };
  }

  #readDisk(): FileReadResult {
    if (this.#disk === null) throw new Error("There is no such file or folder.");
    const revision = String(this.#version);
    const bytes = new TextEncoder().encode(this.#disk);
    const facts = { size: bytes.length, modifiedAt: revision, revision };
    return { ...facts, path: target.path, kind: "text", mime: "text/plain", bytes };
  }

  /** Takes time on the way there and back, and can be lost on both. */
  #ask<Answer>(carryOut: () => Answer): Promise<Answer> {
    return new Promise((resolve, reject) => {
      const lose = () => reject(new DaemonConnectionError("The line is gone."));
      const arrive = () => {
        try {
          const answer = carryOut();
          this.#line.push({ arrive: () => resolve(answer), lose });
        } catch (error) {
          this.#line.push({ arrive: () => reject(error), lose });
        }
      };
      this.#line.push({ arrive, lose });
    });
  }

  #createSession(): FileEditorSession {
    return {
      write: ({ content, expectedRevision }) => {
        this.#underway.add(content);
        return this.#ask(() => this.#write(content, expectedRevision));
      },
      read: () => this.#ask(() => toFileEditorObservation(target, this.#readDisk())),
    };
  }

  #write(content: string, expectedRevision: string | undefined): FileWriteResult {
    this.#underway.delete(content);
    const version = this.#currentVersion();
    if (version.status !== "ready" || version.revision !== expectedRevision) return { status: "conflict", version };
    if (!this.#seen.has(this.#disk) && !this.#isOverwriting)
      this.#fault ??= `Nobody has seen what was replaced: ${this.#disk}`;
    this.steps.push("written");
    this.#disk = content;
    this.#changed();
    const { size, modifiedAt, revision } = this.#currentVersion() as Extract<FileVersion, { status: "ready" }>;
    return { status: "written", size, modifiedAt, revision };
  }

  /** The tab comes into sight. */
  #open(): void {
    this.steps.push("open");
    const session = {
      subscribe: (_file: object, onVersion: (version: FileVersion) => void) =>
        this.#ask(() => {
          this.#watching.add(onVersion);
          return { initial: this.#currentVersion(), unsubscribe: () => void this.#watching.delete(onVersion) };
        }),
      read: () => this.#ask(() => this.#readDisk()),
    };
    this.#live.open({ session, target, liveUpdates: true });
  }

  #travel(): void {
    // Requests overtake each other, since the host works at several at once.
    const [first] = this.#line.splice(this.#dice.roll(Math.min(3, this.#line.length || 1)), 1);
    this.steps.push("something arrives");
    first?.arrive();
  }

  #loseLine(): void {
    this.steps.push("the line is lost");
    const lost = this.#line;
    this.#line = [];
    this.#watching.clear();
    this.#underway.clear();
    // Some of it has arrived.
    for (const { arrive, lose } of lost) {
      if (this.#dice.roll(2) === 0) arrive();
      lose();
    }
    for (const { lose } of this.#line.splice(0)) lose();
    this.#open();
  }

  /** All that is on its way arrives, and the person sees to what is left to do. */
  async #settle(): Promise<void> {
    this.steps.push("settle");
    for (let round = 0; round < 40; round += 1) {
      while (this.#line.length > 0) {
        this.#line.shift()?.arrive();
        await vi.advanceTimersByTimeAsync(0);
      }
      const { status, observedVersion, modified } = this.#editor.getSnapshot();
      if (this.#disk === null) this.#act();
      else if (status === "error") void this.#editor.save();
      else if (status === "conflict" && observedVersion.status === "ready") {
        this.#isOverwriting = modified;
        if (modified) void this.#editor.overwrite();
        else this.#editor.reload();
      }
      await vi.advanceTimersByTimeAsync(1000);
    }
  }
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test(
  `in ${PLAYS} random plays all that is typed is saved, and over nothing that nobody has seen`,
  { timeout: 600_000 },
  async () => {
    for (let seed = FIRST_SEED; seed < FIRST_SEED + PLAYS; seed += 1) {
      const play = new Play(seed);
      const fault = await play.run().then(() => undefined, String);
      expect(fault, `Seed ${seed}:\n${play.steps.join("\n")}`).toBeUndefined();
    }
  },
);
