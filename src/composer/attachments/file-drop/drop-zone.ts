import { createContext } from "react";
import { createStore } from "zustand/vanilla";
import type { DroppedFileItem } from "@/device/dropped-files";
import type { AttachmentMetadata } from "@/session/attachment-metadata";
import type { WorkspaceFileDragPayload } from "@/session/workspace-file-drag";

/** What a composer does with what is dropped near it. */
export interface FileDropSink {
  /** Pictures, once this device keeps them. */
  onFiles: (images: AttachmentMetadata[]) => void;
  /** Pictures are on their way onto this device. If it can't keep them, nothing else tells. */
  onStoring?: (images: Promise<unknown>) => void;
  /** Everything that was dropped, the pictures too, at once. */
  onGenericFiles?: (items: DroppedFileItem[]) => void;
  /** A file that was dragged from elsewhere in the app, maybe from another workspace. */
  onWorkspaceFile?: (payload: WorkspaceFileDragPayload) => void;
}

type GetSink = () => FileDropSink;

/** A part of the screen that takes files, for the one composer in it. */
export class DropZone {
  readonly state = createStore(() => ({ isDragging: false, isSuppressed: false, hasSink: false }));
  #getSink: GetSink | undefined;

  /** The one to give a drop to, unless the composer is busy. */
  get sink(): FileDropSink | undefined {
    return this.state.getState().isSuppressed ? undefined : this.#getSink?.();
  }

  /** A later composer takes the place of an earlier one. Gives back what withdraws it. */
  registerSink(getSink: GetSink): () => void {
    this.#getSink = getSink;
    this.state.setState({ hasSink: true });
    return () => {
      if (this.#getSink !== getSink) return;
      this.#getSink = undefined;
      this.state.setState({ hasSink: false });
    };
  }
}

export const DropZoneContext = createContext<DropZone | null>(null);
