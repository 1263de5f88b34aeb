import { z } from "zod";
import { createDeferred, type Deferred } from "@/base/deferred";
import { readValidatedJson } from "@/base/key-value-store";
import { newId } from "@/base/random";
import { inOneTab, isInAnyTab } from "@/device/in-one-tab";
import { keyValueStore } from "@/device/key-value-store";
import type { FileEditorModel } from "./file-editor-model";
import type { FileReadTarget } from "./live-file-model";
import { UnsavedTextSchema, type UnsavedText } from "./unsaved-text";

interface HostFile extends FileReadTarget {
  serverId: string;
}

const RecordSchema = UnsavedTextSchema.extend({ keptAt: z.number() });

/** How often a text is written while somebody types without a pause. */
const KEEP_INTERVAL_MS = 1000;

/** Each editor has a record of its own: two windows can have the same file open. */
const prefixOf = ({ serverId, cwd, path }: HostFile) => `@ruvak:unsaved-text:${JSON.stringify([serverId, cwd, path])}:`;

/** The records whose editors live in this window. */
const ownKeys = new Set<string>();

/** Keeps the text of an editor on the device for as long as its host has not confirmed it. */
export class UnsavedTextKeeper {
  readonly #model: FileEditorModel;
  readonly #key: string;
  #timer: ReturnType<typeof setTimeout> | null = null;
  /** While there is a record: tells other windows that its editor lives. */
  #inUse: Deferred<void> | null = null;
  #hasFailed = false;

  /** `key`: of the record that the model was restored from. */
  constructor(file: HostFile, model: FileEditorModel, key?: string) {
    this.#model = model;
    this.#key = key ?? prefixOf(file) + newId();
    if (key) this.keep();
  }

  /** The device could not take the text: it would be lost with the window. */
  get hasFailed(): boolean {
    return this.#hasFailed;
  }

  /** To be called after each change. */
  follow(): void {
    if (this.#model.isSettled) this.forget();
    // A pause in typing is a good moment.
    else if (this.#model.getSnapshot().status === "saving") this.keep();
    else this.#timer ??= setTimeout(() => this.keep(), KEEP_INTERVAL_MS);
  }

  /** A page has written when this returns, so that it can be the last thing that it does. */
  keep(): void {
    this.#stopTimer();
    const unsaved = this.#model.getUnsaved();
    if (!unsaved) return;
    if (!this.#inUse) {
      const inUse = createDeferred();
      this.#inUse = inUse;
      ownKeys.add(this.#key);
      void inOneTab(this.#key, () => inUse.promise);
    }
    keyValueStore.setItem(this.#key, JSON.stringify({ ...unsaved, keptAt: Date.now() })).then(
      () => (this.#hasFailed = false),
      (error: unknown) => {
        if (!this.#hasFailed) console.warn("[Files] An unsaved text is not kept on this device", error);
        this.#hasFailed = true;
      },
    );
  }

  forget(): void {
    this.#stopTimer();
    if (!this.#inUse) return;
    keyValueStore.removeItem(this.#key).catch((error: unknown) => {
      console.warn("[Files] A text that is saved could not be removed from this device", error);
    });
    ownKeys.delete(this.#key);
    this.#inUse.resolve();
    this.#inUse = null;
    this.#hasFailed = false;
  }

  #stopTimer(): void {
    if (this.#timer !== null) clearTimeout(this.#timer);
    this.#timer = null;
  }
}

/** The latest text of a file that was left unsaved, and of which no editor takes care. */
export async function findUnsavedText(file: HostFile): Promise<{ key: string; unsaved: UnsavedText } | null> {
  const prefix = prefixOf(file);
  const keys = (await keyValueStore.getAllKeys()).filter((key) => key.startsWith(prefix));
  const found = await Promise.all(
    keys.map(async (key) => {
      const unsaved = (await isInAnyTab(key)) ? null : await readValidatedJson(keyValueStore, key, RecordSchema);
      return unsaved && { key, unsaved };
    }),
  );
  return (
    found
      .filter((record) => record !== null)
      .toSorted((one, other) => other.unsaved.keptAt - one.unsaved.keptAt)
      // Only now, since another panel may have taken one up meanwhile.
      .find(({ key }) => !ownKeys.has(key)) ?? null
  );
}
