import { Listeners } from "@/base/listeners";
import type { FileReadResult } from "@/client/files/explorer-file";
import type { ExplorerFile } from "@/panels/workspace-files/explorer-file";
import type { AttachmentMetadata } from "@/session/attachment-metadata";
import type { LiveFileSnapshot } from "./live-file-model";

/** A file in a form that can be drawn. */
export interface FilePanePreview {
  file: ExplorerFile | null;
  /** Of an image: where its bytes lie on this device. */
  imageAttachment: AttachmentMetadata | null;
}

/** `preview` is the last one, to be shown until there is another. */
export type FilePreviewLifecycleSnapshot =
  | { status: "initial" }
  | { status: "read_pending" | "preparing"; preview?: FilePanePreview | undefined }
  | { status: "ready"; preview: FilePanePreview }
  | { status: "error"; message: string; preview?: FilePanePreview | undefined };

export function filePreviewFromLifecycle(snapshot: FilePreviewLifecycleSnapshot): FilePanePreview | undefined {
  return "preview" in snapshot ? snapshot.preview : undefined;
}

type WithoutPreview = { status: "initial" | "read_pending" } | { status: "error"; message: string };

function describeMissingContent({ read, observation }: LiveFileSnapshot): WithoutPreview {
  if (read.status === "error") return { status: "error", message: read.error };
  if (read.status === "pending") return { status: "read_pending" };
  if (observation?.status === "error") return { status: "error", message: observation.error };
  return observation ? { status: "error", message: "File not found" } : { status: "initial" };
}

function isSameState(one: FilePreviewLifecycleSnapshot, other: FilePreviewLifecycleSnapshot): boolean {
  const messageOf = (state: FilePreviewLifecycleSnapshot) => (state.status === "error" ? state.message : null);
  return one.status === other.status && messageOf(one) === messageOf(other);
}

/** Prepares each version of one file once, and keeps the last preview until the next is there. */
export class FilePreviewLifecycleModel {
  readonly #prepare: (file: FileReadResult) => Promise<FilePanePreview>;
  readonly #listeners = new Listeners();
  #snapshot: FilePreviewLifecycleSnapshot = { status: "initial" };
  /** The version that is prepared or being prepared. */
  #sourceKey: string | null = null;
  /** What was begun for an earlier state is dropped. */
  #generation = 0;

  constructor(prepare: (file: FileReadResult) => Promise<FilePanePreview>) {
    this.#prepare = prepare;
  }

  readonly subscribe = (listener: () => void): (() => void) => this.#listeners.add(listener);
  readonly getSnapshot = (): FilePreviewLifecycleSnapshot => this.#snapshot;

  setSource(liveFile: LiveFileSnapshot): void {
    const preview = filePreviewFromLifecycle(this.#snapshot);
    const { observation } = liveFile;
    if (observation?.status !== "ready") {
      const state = describeMissingContent(liveFile);
      // A file that is followed no longer, since it is out of sight, stays as it was.
      if ((state.status === "initial" && preview) || isSameState(state, this.#snapshot)) return;
      this.#sourceKey = null;
      this.#generation += 1;
      this.#publish(state.status === "initial" ? state : { ...state, preview });
      return;
    }
    const { revision, modifiedAt, size } = observation.version;
    const sourceKey = `${revision ?? modifiedAt}:${size}`;
    if (sourceKey === this.#sourceKey) return;
    this.#sourceKey = sourceKey;
    this.#generation += 1;
    this.#publish({ status: "preparing", preview });
    void this.#prepareSource(observation.file, preview);
  }

  async #prepareSource(file: FileReadResult, earlier: FilePanePreview | undefined): Promise<void> {
    const generation = this.#generation;
    let state: FilePreviewLifecycleSnapshot;
    try {
      state = { status: "ready", preview: await this.#prepare(file) };
    } catch (error) {
      const message = error instanceof Error ? error.message : "Failed to prepare preview";
      state = { status: "error", message, preview: earlier };
    }
    if (generation === this.#generation) this.#publish(state);
  }

  #publish(snapshot: FilePreviewLifecycleSnapshot): void {
    this.#snapshot = snapshot;
    this.#listeners.call();
  }
}
