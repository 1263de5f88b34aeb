/*
 * Draws a text file that is edited in place: a bar, and below it either the editor or a preview of
 * the text as it stands. The model owns the text, its status and the saving; the components here
 * subscribe to single fields of its snapshot and call back into it to save, reload or overwrite.
 * News of the host's file reaches the model through an observation source, while cursor and Vim
 * mode go from the editor to the bar by way of the pane.
 */
import { useEffect, useState, useSyncExternalStore } from "react";
import { useTranslation } from "react-i18next";
import { createStore } from "zustand/vanilla";
import { confirmDialog } from "@/device/confirm-dialog";
import type { ExplorerFile } from "@/panels/workspace-files/explorer-file";
import type { WorkspaceFileLocation } from "@/session/workspace-tabs/workspace-file-location";
import { useToast } from "@/ui/overlays/toast";
import { useSettings } from "@/ui/settings/use-settings";
import { useFileViewTheme } from "../code/file-view-theme";
import { fileConflictAlertState } from "./file-conflict-alert";
import { getFileConflictCallout, type FileEditorModel, type FileEditorSnapshot } from "./file-editor-model";
import { FileEditorView } from "./file-editor-view";
import { holdFileEditor } from "./file-editors";
import { createFileObservationSource } from "./file-observation-source";
import { FilePanelBar, type CursorStore, type FileViewMode } from "./file-panel-bar";
import { FilePreviewBody } from "./file-preview-body";
import type { useLiveFile } from "./use-live-file";

interface Props {
  model: FileEditorModel;
  liveFile: ReturnType<typeof useLiveFile>;
  /** Absent where there is nothing to switch: then the text is edited. */
  mode?: FileViewMode | undefined;
  onModeChange?: ((mode: FileViewMode) => void) | undefined;
  location: WorkspaceFileLocation;
  navigationRevision: number;
}

/** Draws anew only when what is selected changes: a key changes little. */
function useFileEditor<Selected>(model: FileEditorModel, select: (snapshot: FileEditorSnapshot) => Selected): Selected {
  // React compares the selected value by identity, so `select` must return a primitive or
  // something the snapshot already holds. Building a new object or array on each call would look
  // like a change at every check and draw without end.
  return useSyncExternalStore(model.subscribe, () => select(model.getSnapshot()));
}

/** A text file whose changes save themselves. */
export function EditableFilePane({ model, liveFile, mode, onModeChange, location, navigationRevision }: Props) {
  const theme = useFileViewTheme();
  const vimEnabled = useSettings(({ vimKeybindings }) => vimKeybindings);
  const [vimMode, setVimMode] = useState(vimEnabled ? "NORMAL" : null);
  // Made once per mounted pane and kept out of React state: the editor gets its `setState`, and a
  // write to the store does not draw the pane again.
  const [cursor] = useState(() => createStore(() => ({ line: 1, column: 1 })));
  // An absent `mode` counts as editing, so only "preview" takes the editor away.
  const isEditing = mode !== "preview";

  useEffect(() => holdFileEditor(model), [model]);
  const { model: followed } = liveFile;
  // Connecting also hands the model what the source knows already. When the model or the followed
  // file changes, the cleanup runs first, so no model goes on listening to a file that is no
  // longer followed.
  useEffect(() => {
    model.connectFileObservations(createFileObservationSource(followed));
    return () => model.disconnectFileObservations();
  }, [model, followed]);

  return (
    <>
      <EditorBar
        model={model}
        liveFile={liveFile}
        cursor={isEditing ? cursor : null}
        vimMode={isEditing ? vimMode : null}
        mode={mode}
        onModeChange={onModeChange}
      />
      {isEditing ? (
        <FileEditorView
          model={model}
          filename={location.path}
          location={location}
          navigationRevision={navigationRevision}
          vimEnabled={vimEnabled}
          theme={theme}
          onCursorChange={cursor.setState}
          onVimModeChange={setVimMode}
        />
      ) : (
        <EditedPreview model={model} location={location} navigationRevision={navigationRevision} />
      )}
    </>
  );
}

interface EditorBarProps extends Pick<Props, "model" | "liveFile" | "mode" | "onModeChange"> {
  cursor: CursorStore | null;
  vimMode: string | null;
}

function EditorBar({ model, liveFile, cursor, vimMode, mode, onModeChange }: EditorBarProps) {
  const { t } = useTranslation();
  const toast = useToast();
  const status = useFileEditor(model, (snapshot) => snapshot.status);
  const modified = useFileEditor(model, (snapshot) => snapshot.modified);
  const version = useFileEditor(model, (snapshot) => snapshot.version);
  const observedVersion = useFileEditor(model, (snapshot) => snapshot.observedVersion);
  const error = useFileEditor(model, (snapshot) => snapshot.error);
  const lineCount = useFileEditor(model, ({ content }) => content.lines.lines);

  async function reload(): Promise<void> {
    // With nothing modified the dialog is skipped and the reload goes ahead; otherwise it hangs on
    // the person's answer.
    const isWanted =
      !modified ||
      (await confirmDialog({
        title: t("panels.file.editor.reloadTitle"),
        message: t("panels.file.editor.reloadMessage"),
        confirmLabel: t("panels.file.editor.reload"),
        cancelLabel: t("common.actions.cancel"),
        destructive: true,
      }));
    if (isWanted) model.reload();
  }

  async function retrySave(): Promise<void> {
    await model.save();
    // Read anew after the save, since `status` and `error` of this render date from before it. A
    // failed write does not make `save` throw: it leaves the status "error" with a reason. A save
    // that ends in a conflict gives no toast.
    const { status: outcome, error: reason } = model.getSnapshot();
    if (outcome === "error" && reason) toast.error(reason);
  }

  // While the observed version is missing or failed it has no size, so the bar shows that of the
  // version the text is based on.
  return (
    <FilePanelBar
      size={observedVersion.status === "ready" ? observedVersion.size : version.size}
      lineCount={lineCount}
      editorStatus={status}
      saveError={error}
      onRetrySave={() => void retrySave()}
      cursor={cursor}
      vimMode={vimMode}
      mode={mode}
      onModeChange={onModeChange}
      conflict={fileConflictAlertState({
        callout: getFileConflictCallout({ status, modified, observedVersion }),
        onReload: () => void reload(),
        onOverwrite: () => void model.overwrite(),
        onRetry: liveFile.refresh,
        retrying: liveFile.isRetrying,
      })}
    />
  );
}

/** The text as it was typed, saved or not. */
function EditedPreview({ model, ...place }: Pick<Props, "model" | "location" | "navigationRevision">) {
  const content = useFileEditor(model, (snapshot) => snapshot.content);
  const { path, size, modifiedAt } = useFileEditor(model, (snapshot) => snapshot.version);
  // `size` and `modifiedAt` belong to the version the text is based on, not to `content`: with 3
  // letters typed into a file of 10 bytes, `size` is still 10 until a save.
  const preview: ExplorerFile = {
    path,
    size,
    modifiedAt,
    kind: "text",
    encoding: "utf-8",
    mimeType: "text/plain",
    content: content.toString(),
    hasBom: false,
    isMalformed: false,
  };
  return <FilePreviewBody {...place} preview={preview} mode="preview" isLoading={false} imagePreviewUri={null} />;
}
