/*
 * Turns a reading of a file into what an editor works with: its text and version, or an error when
 * it can no longer be edited as text. The live source applies the same conversion to the latest
 * ready reading and passes every other state on unchanged.
 */
import type { FileReadResult } from "@/client/files/explorer-file";
import { explorerFileFromReadResult, type ExplorerFile } from "@/panels/workspace-files/explorer-file";
import type { EditorFile, FileEditorObservation, FileObservationSource, ReadyFileVersion } from "./file-editor-model";
import { FileText } from "../code/file-text";
import { readyVersion, type FileReadTarget, type LiveFileModel, type LiveFileObservation } from "./live-file-model";

/** Null for what must not be edited: writing it back would ruin the file. */
export function toEditorFile(file: ExplorerFile, version: ReadyFileVersion): EditorFile | null {
  if (file.kind !== "text" || file.isMalformed) return null;
  // Missing content counts as empty text, so such a file can still be edited.
  return { content: FileText.of(file.content ?? ""), hasBom: file.hasBom, version };
}

export function toFileEditorObservation(target: FileReadTarget, read: FileReadResult): FileEditorObservation {
  const file = toEditorFile(explorerFileFromReadResult(read), readyVersion(target, read));
  if (file) return { status: "ready", file };
  return { status: "error", cwd: target.cwd, path: target.path, error: "File is no longer text." };
}

/** What an editor follows of a live file. Each reading is decoded once. */
export function createFileObservationSource(
  liveFile: Pick<LiveFileModel, "subscribe" | "refresh" | "getObservation">,
): FileObservationSource {
  let latest: { from: LiveFileObservation; observation: FileEditorObservation } | null = null;
  return {
    subscribe: liveFile.subscribe,
    refresh: liveFile.refresh,
    getObservation() {
      const from = liveFile.getObservation();
      if (from?.status !== "ready") return from;
      // Readings are compared by identity. Until the live file gives another object, callers get
      // the same observation back, so they can compare it by identity too.
      if (latest?.from !== from) latest = { from, observation: toFileEditorObservation(from.version, from.file) };
      return latest.observation;
    },
  };
}
