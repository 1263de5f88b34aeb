import { Text } from "@codemirror/state";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { DaemonConnectionError } from "@/client/errors";
import type { FileReadResult } from "@/client/files/explorer-file";
import type { FileVersion, FileWriteResult } from "@/protocol/file-messages";
import { createDice } from "../../../tests/fakes/dice";
import { FileEditorModel, type FileEditorSession } from "./file-editor-model";
import { createFileObservationSource, toFileEditorObservation } from "./file-observation-source";
import { LiveFileModel } from "./live-file-model";
import { UnsavedTextSchema } from "./unsaved-text";

const PLAYS = Number(process.env["FILE_PLAYS"] ?? 1000);
const FIRST_SEED = Number(process.env["FILE_SEED"] ?? 1);
const STEPS = 60;

const target = { cwd: "/w", path: "a.txt" };

type Dice = ReturnType<typeof createDice>;

/** The file on the host, and whoever else works on it. */
class Disk {
  /** Null while there is no such file. */
  text: string | null = "begin\n";
  readonly watching = new Set<() => void>();
  /** All that has ever been there: what goes from a screen by itself must be among it. */
  readonly kept = new Set<string | null>([this.text]);
  #revision = 1;
  #changes = 1;
  /** The file under another name. */
  #aside: { text: string; revision: number } | null = null;

  get version(): FileVersion {
    if (this.text === null) return { ...target, status: "missing" };
    const revision = String(this.#revision);
    return { ...target, status: "ready", size: this.text.length, modifiedAt: revision, revision };
  }

  read(): FileReadResult {
    const { version, text } = this;
    if (version.status !== "ready" || text === null) throw new Error("There is no such file or folder.");
    const { size, modifiedAt, revision } = version;
    const bytes = new TextEncoder().encode(text);
    return { size, modifiedAt, revision, path: target.path, kind: "text", mime: "text/plain", bytes };
  }

  change(text: string | null, revision?: number): void {
    this.text = text;
    this.kept.add(text);
    this.#changes += 1;
    this.#revision = revision ?? this.#changes;
    for (const announce of this.watching) announce();
  }

  /** Another program changes the file, touches it, deletes it, or gives it another name and takes that back. */
  act(deed: "change" | "touch" | "delete" | "rename"): void {
    const { text } = this;
    if (deed === "delete") this.change(null);
    else if (deed === "rename" && text !== null) {
      this.#aside = { text, revision: this.#revision };
      this.change(null);
    } else if (deed === "rename" && this.#aside) {
      this.change(this.#aside.text, this.#aside.revision);
      this.#aside = null;
    } else this.change(deed === "touch" && text !== null ? text : `a${this.#changes} ${text ?? "new "}`);
  }
}

/** A person types into the file on a slow and lossy line, in a page that is loaded anew now and then. */
class Device {
  /** Typed here, and not taken back: each must have come to the disk in the end. */
  readonly words = new Set<string>();
  fault: string | undefined;
  isOverwriting = false;
  readonly #name: string;
  readonly #disk: Disk;
  readonly #dice: Dice;
  /** Requests on their way to the host, and answers on their way back. */
  #line: { arrive: () => void; lose: () => void }[] = [];
  readonly #announcing = new Set<() => void>();
  #live!: LiveFileModel;
  #editor!: FileEditorModel;
  /** All that has stood on the screen: what is replaced by a save must be among it. */
  readonly #seen = new Set<string | null>();
  /** Texts on their way to the host: while there are any, the editor must not say that all is saved. */
  readonly #underway = new Set<string>();
  #shown = "";
  #isTyping = false;
  #typed = 0;

  constructor(name: string, disk: Disk, dice: Dice) {
    this.#name = name;
    this.#disk = disk;
    this.#dice = dice;
    const first = toFileEditorObservation(target, disk.read());
    if (first.status !== "ready") throw new Error("There is no file to begin with.");
    this.#shown = first.file.content.toString();
    this.#show(new FileEditorModel({ file: first.file, session: this.#createSession() }));
  }

  get snapshot() {
    return this.#editor.getSnapshot();
  }

  get isBusy(): boolean {
    return this.#line.length > 0;
  }

  save = () => this.#editor.save();
  refresh = () => this.#live.refresh();

  #show(editor: FileEditorModel): void {
    this.#editor = editor;
    this.#live = new LiveFileModel();
    this.#look();
    editor.subscribe(() => this.#look());
    editor.connectFileObservations(createFileObservationSource(this.#live));
    this.open();
  }

  /** The tab comes into sight. */
  open(): void {
    const session = {
      subscribe: (_file: object, onVersion: (version: FileVersion) => void) =>
        this.#ask(() => {
          const announce = () => {
            const { version } = this.#disk;
            this.#line.push({ arrive: () => onVersion(version), lose: () => {} });
          };
          this.#announcing.add(announce);
          this.#disk.watching.add(announce);
          return { initial: this.#disk.version, unsubscribe: () => void this.#disk.watching.delete(announce) };
        }),
      read: () => this.#ask(() => this.#disk.read()),
    };
    this.#live.open({ session, target, liveUpdates: true });
  }

  #stopWatching(): void {
    for (const announce of this.#announcing) this.#disk.watching.delete(announce);
    this.#announcing.clear();
  }

  /** The page is loaded anew. The device has what was not saved, and the host the rest. */
  reload(): void {
    const unsaved = JSON.stringify(this.#editor.getUnsaved());
    this.close();
    this.#cutLine();
    if (unsaved !== "null")
      return this.#show(FileEditorModel.restore(UnsavedTextSchema.parse(JSON.parse(unsaved)), this.#createSession()));
    // Without a file there would be an error in place of an editor.
    if (this.#disk.text === null) this.#disk.act("change");
    const found = toFileEditorObservation(target, this.#disk.read());
    if (found.status === "ready") this.#show(new FileEditorModel({ file: found.file, session: this.#createSession() }));
  }

  close(): void {
    this.#editor.dispose();
    this.#live.close();
  }

  type(): void {
    this.#typed += 1;
    const word = `${this.#name}${this.#typed}`;
    this.words.add(word);
    this.#edit(`${this.#shown}${word} `);
  }

  undo(): void {
    const word = new RegExp(`(${this.#name}\\d+) $`).exec(this.#shown)?.[1];
    if (!word) return;
    this.words.delete(word);
    this.#edit(this.#shown.slice(0, -word.length - 1));
  }

  #edit(text: string): void {
    this.#isTyping = true;
    this.#editor.edit(Text.of(text.split("\n")));
    this.#isTyping = false;
  }

  #look(): void {
    const text = this.snapshot.content.toString();
    if (text !== this.#shown && !this.#isTyping && !this.#disk.kept.has(this.#shown))
      this.fault ??= `Lost: ${this.#shown}`;
    this.#shown = text;
    this.#seen.add(text);
  }

  /** Where nobody else is at work. */
  checkAlone(): void {
    const { status, modified } = this.snapshot;
    if (status === "conflict") this.fault ??= "There is a conflict with nobody.";
    if (!modified && [...this.#underway].some((text) => text !== this.#shown))
      this.fault ??= "Another text than the one on screen is still to be saved.";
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
      read: () => this.#ask(() => toFileEditorObservation(target, this.#disk.read())),
      whenOnline: async () => true,
    };
  }

  #write(content: string, expectedRevision: string | undefined): FileWriteResult {
    this.#underway.delete(content);
    const { version, text } = this.#disk;
    if (version.status !== "ready" || version.revision !== expectedRevision) return { status: "conflict", version };
    if (!this.#seen.has(text) && !this.isOverwriting) this.fault ??= `Nobody has seen what was replaced: ${text}`;
    this.#disk.change(content);
    const { size, modifiedAt, revision } = this.#disk.version as Extract<FileVersion, { status: "ready" }>;
    return { status: "written", size, modifiedAt, revision };
  }

  travel(): void {
    // Requests overtake each other, since the host works at several at once.
    const [first] = this.#line.splice(this.#dice.roll(Math.min(3, this.#line.length || 1)), 1);
    first?.arrive();
  }

  /** It is back at once. */
  loseLine(): void {
    this.#cutLine();
    this.open();
  }

  #cutLine(): void {
    const lost = this.#line;
    this.#line = [];
    this.#stopWatching();
    this.#underway.clear();
    // Some of it has arrived.
    for (const { arrive, lose } of lost) {
      if (this.#dice.roll(2) === 0) arrive();
      lose();
    }
    this.#stopWatching();
    for (const { lose } of this.#line.splice(0)) lose();
  }

  /** The person sees to a conflict. */
  settle(): void {
    const { status, observedVersion, modified } = this.snapshot;
    if (status !== "conflict" || observedVersion.status !== "ready") return;
    this.isOverwriting = modified;
    if (modified) void this.#editor.overwrite();
    else this.#editor.reload();
  }
}

/** One editor alone, or with a second device, another program, or both. */
class Play {
  readonly steps: string[] = [];
  readonly #dice: Dice;
  readonly #disk = new Disk();
  readonly #devices: Device[];
  readonly #hasProgram: boolean;
  /** With the roll up to which it is their turn. */
  readonly #deeds: [upTo: number, step: string, act: (device: Device) => unknown][] = [
    [30, "type", (device) => device.type()],
    [33, "undo", (device) => device.undo()],
    [60, "something arrives", (device) => device.travel()],
    [64, "the line is lost", (device) => device.loseLine()],
    [67, "save", (device) => void device.save()],
    [69, "refresh", (device) => device.refresh()],
    [71, "open", (device) => device.open()],
    [74, "reload", (device) => device.reload()],
    [81, "another program", () => this.#hasProgram && this.#act()],
    [100, "time passes", () => vi.advanceTimersByTimeAsync(this.#dice.pick([100, 800]))],
  ];

  constructor(seed: number) {
    this.#dice = createDice(seed);
    this.#hasProgram = this.#dice.roll(2) === 0;
    const names = this.#dice.roll(3) === 0 ? ["p", "q"] : ["p"];
    this.#devices = names.map((name) => new Device(name, this.#disk, this.#dice));
  }

  async run(): Promise<void> {
    for (let step = 0; step < STEPS; step += 1) await this.#step();
    await this.#settle();
    for (const device of this.#devices) {
      const { status, content } = device.snapshot;
      if (status !== "clean" || content.toString() !== this.#disk.text)
        throw new Error(`At the end it is ${status}: ${content.toString()}\nOn the disk: ${this.#disk.text}`);
      const kept = [...this.#disk.kept].join("\n").split(/\s/);
      const missing = [...device.words].filter((word) => !kept.includes(word));
      if (missing.length > 0) throw new Error(`Never on the disk: ${missing.join(" ")}`);
      device.close();
    }
  }

  async #step(): Promise<void> {
    const device = this.#dice.pick(this.#devices);
    const roll = this.#dice.roll(100);
    const [, step, act] = this.#deeds.find(([upTo]) => roll < upTo)!;
    this.steps.push(`${this.#devices.indexOf(device)}: ${step}`);
    await act(device);
    await vi.advanceTimersByTimeAsync(0);
    this.#check();
  }

  #act(): void {
    const deed = this.#dice.pick(["change", "change", "touch", "delete", "rename", "rename"] as const);
    this.steps.push(deed);
    this.#disk.act(deed);
  }

  #check(): void {
    const isAlone = !this.#hasProgram && this.#devices.length === 1;
    for (const device of this.#devices) {
      if (isAlone) device.checkAlone();
      if (device.fault) throw new Error(device.fault);
    }
  }

  /** All that is on its way arrives, and the person sees to what is left to do. */
  async #settle(): Promise<void> {
    this.steps.push("settle");
    for (let round = 0; round < 40; round += 1) {
      while (this.#devices.some(({ isBusy }) => isBusy)) {
        for (const device of this.#devices) device.travel();
        await vi.advanceTimersByTimeAsync(0);
      }
      if (this.#disk.text === null) this.#disk.act("change");
      else for (const device of this.#devices) device.settle();
      await vi.advanceTimersByTimeAsync(1000);
    }
    this.#check();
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
