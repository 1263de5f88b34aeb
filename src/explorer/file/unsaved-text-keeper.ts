import { lastingStore } from "@/device/lasting-store";
import type { PanelInstance } from "@/panels/panes/panel-instance-attributes";
import { UnfinishedTexts, type UnfinishedText } from "@/session/unfinished-texts";
import type { FileEditorModel } from "./file-editor-model";
import type { FileReadTarget } from "./live-file-model";
import { KeptTextSchema, unsavedTextPrefix, type KeptText } from "./unsaved-text";

/** A file in the tab that edits it. */
export interface FileEditorPlace extends PanelInstance, FileReadTarget {}

/** How often a text is written while somebody types without a pause. */
const KEEP_INTERVAL_MS = 1000;

const texts = new UnfinishedTexts<KeptText>({
  storage: lastingStore,
  prefix: unsavedTextPrefix,
  schema: KeptTextSchema,
});

const startOf = ({ serverId, cwd, path }: Pick<FileEditorPlace, "serverId" | "cwd" | "path">) =>
  `${JSON.stringify([serverId, cwd, path])}:`;

/** Keeps the text of an editor on the device for as long as its host has not confirmed it. */
export class UnsavedTextKeeper {
  readonly #model: FileEditorModel;
  readonly #place: FileEditorPlace;
  readonly #key: string;
  #timer: ReturnType<typeof setTimeout> | null = null;
  #hasFailed = false;

  /** `key`: of the record that the model was restored from. */
  constructor(place: FileEditorPlace, model: FileEditorModel, key?: string) {
    this.#model = model;
    this.#place = place;
    this.#key = key ?? texts.createKey(startOf(place));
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
    texts.keep(this.#key, { ...unsaved, place: this.#place }).then(
      () => (this.#hasFailed = false),
      (error: unknown) => {
        if (!this.#hasFailed) console.warn("[Files] An unsaved text is not kept on this device", error);
        this.#hasFailed = true;
      },
    );
  }

  forget(): void {
    this.#stopTimer();
    this.#hasFailed = false;
    texts.forget(this.#key).catch((error: unknown) => {
      console.warn("[Files] A text that is saved could not be removed from this device", error);
    });
  }

  #stopTimer(): void {
    if (this.#timer !== null) clearTimeout(this.#timer);
    this.#timer = null;
  }
}

/**
 * Hands over the latest text of a file that was left unsaved, and of which no editor takes care. Whoever has no use for it
 * gives back null.
 */
export async function takeUpUnsavedText<Editor>(
  place: FileEditorPlace,
  restore: (left: UnfinishedText<KeptText>) => Editor | null,
): Promise<Editor | null> {
  const [latest] = await texts.takeUp(startOf(place), 1);
  const editor = latest ? restore(latest) : null;
  if (latest && !editor) texts.leave(latest.key);
  return editor;
}

/** Calls back when another window may have left some. Gives back what ends that. */
export const subscribeLeftTexts = (listener: () => void): (() => void) => texts.released.add(listener);

/** Where the texts of a host's files were typed that no window has in hand. */
export async function listLeftPlaces(serverId: string): Promise<FileEditorPlace[]> {
  const left = await texts.listLeft(JSON.stringify([serverId]).slice(0, -1));
  return left.flatMap(({ text: { place } }) => (place ? [{ serverId, ...place }] : []));
}
