/*
 * Shows one file as an editor, a preview or a notice. A live reading becomes a preview, and from
 * that an editor may be made, though on the web only after the search for unsaved text has ended.
 * The branches are tried in order: an editor comes before everything, then a missing connection,
 * then a failed reading, and last the preview, which also covers loading.
 */
import { useEffect, useState, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { isWeb } from "@/device/platform";
import { useAppActivelyVisible } from "@/device/use-app-actively-visible";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import type { PanelInstance } from "@/panels/panes/panel-instance-attributes";
import type { ExplorerFile } from "@/panels/workspace-files/explorer-file";
import { useAttachmentPreviewUrl } from "@/session/attachments/use-attachment-preview-url";
import { useHostFeature } from "@/session/host-features";
import { useSessionStore } from "@/session/use-session-store";
import type { WorkspaceFileLocation } from "@/session/workspace-tabs/workspace-file-location";
import { AfterAMoment } from "@/ui/after-a-moment";
import { Button } from "@/ui/controls/button";
import { useRetainedPanelActive } from "@/ui/retained-panel";
import { ExplorerNotice } from "../tree/explorer-notice";
import { EditableFilePane } from "./editable-file-pane";
import type { FileEditorModel } from "./file-editor-model";
import { findFileEditor, findUnsavedEditor, openFileEditor } from "./file-editors";
import { toEditorFile } from "./file-observation-source";
import { FilePanelBar, type FileViewMode } from "./file-panel-bar";
import { FilePreviewBody } from "./file-preview-body";
import { filePreviewFromLifecycle } from "./file-preview-lifecycle-model";
import { isRenderablePreview } from "./file-render-kind";
import { readyVersion, type FileReadTarget } from "./live-file-model";
import type { FileEditorPlace } from "./unsaved-text-keeper";
import { useFilePreview } from "./use-file-preview";
import { isFileQueryEnabled, useLiveFile } from "./use-live-file";

/** In bytes. */
const LARGEST_EDITABLE_FILE = 1_048_576;
/** Hosts say it in these words too. */
const TOO_LARGE = "File is too large to display";

export function isEditableTextFile({
  preview,
  supportsEditing,
}: {
  preview: ExplorerFile | null;
  supportsEditing: boolean;
}): boolean {
  // The native editor view only shows a note, so off the web a file stays a preview.
  if (!isWeb || !supportsEditing || preview?.kind !== "text" || preview.isMalformed) return false;
  // The limit itself still passes: 1,048,576 bytes can be edited, 1,048,577 cannot.
  return preview.size <= LARGEST_EDITABLE_FILE;
}

interface Props {
  panel: PanelInstance;
  /** Null for a path that can't be resolved. */
  readTarget: FileReadTarget | null;
  location: WorkspaceFileLocation;
  navigationRevision: number;
}

/** One file of a host. Another file needs a component of its own. */
export function FilePane({ panel, readTarget, location, navigationRevision }: Props) {
  const { t } = useTranslation();
  const { serverId } = panel;
  const client = useSessionStore(({ sessions }) => sessions.get(serverId)?.client ?? null);
  const isConnected = useHostRuntimeIsConnected(serverId) && client !== null;
  const supportsEditing = useHostFeature(serverId, "workspaceFileEditing");
  const enabled = isFileQueryEnabled({
    hasReadTarget: isConnected && readTarget !== null,
    isTabActive: useRetainedPanelActive(),
    isAppVisible: useAppActivelyVisible(),
  });
  // With no target the hooks below still run, on nulls, because React needs the same hooks in the
  // same order on every render.
  const { cwd = null, path = null } = readTarget ?? {};
  const liveFile = useLiveFile({ client, cwd, path, enabled, liveUpdates: supportsEditing });
  const lifecycle = useFilePreview(serverId, liveFile.snapshot);
  const { file = null, imageAttachment = null } = filePreviewFromLifecycle(lifecycle) ?? {};
  const imagePreviewUri = useAttachmentPreviewUrl(imageAttachment) ?? null;
  const editor = useFileEditorOf(readTarget && { ...panel, ...readTarget }, file, supportsEditing);

  const [mode, setMode] = useState<FileViewMode>("preview");
  // With an editor open, `file` may be null or no longer text, so the kind is given as text here.
  // A location that names a line gets no switch.
  const hasSwitch = !location.lineStart && isRenderablePreview(editor ? { kind: "text" } : file, location.path);
  const switching = hasSwitch ? { mode, onModeChange: setMode } : {};
  const view = { location, navigationRevision };

  // Must stay ahead of the checks for connection and errors: the editor can hold unsaved text, and
  // has to remain on screen when the host goes away or a reading fails.
  if (editor && readTarget)
    return (
      <Frame>
        <EditableFilePane {...view} {...switching} model={editor} liveFile={liveFile} />
      </Frame>
    );
  // While the host is away, nothing can be read, and no failed attempt repeated.
  if (!isConnected && readTarget && (!file || lifecycle.status === "error"))
    return (
      <Frame>
        <AfterAMoment>
          <ExplorerNotice text={t("workspace.terminal.hostDisconnected")} isBad />
        </AfterAMoment>
      </Frame>
    );
  // The message is compared word for word. Any other wording gets the notice with the retry
  // button.
  if (lifecycle.status === "error")
    return (
      <Frame>
        {lifecycle.message === TOO_LARGE ? (
          <ExplorerNotice testID="file-source-too-large" text={t("panels.file.tooLargeToDisplay")} />
        ) : (
          <ExplorerNotice text={lifecycle.message} isBad>
            <Button variant="outline" size="sm" loading={liveFile.isRetrying} onPress={liveFile.refresh}>
              {t("common.actions.retry")}
            </Button>
          </ExplorerNotice>
        )}
      </Frame>
    );
  return (
    <Frame>
      {file && <FilePanelBar size={file.size} lineCount={countLines(file)} {...switching} />}
      <FilePreviewBody
        {...view}
        preview={file}
        mode={mode}
        isLoading={lifecycle.status !== "ready"}
        imagePreviewUri={imagePreviewUri}
      />
    </Frame>
  );
}

function Frame({ children }: { children: ReactNode }) {
  return (
    <View testID="workspace-file-pane" style={styles.pane}>
      {children}
    </View>
  );
}

/**
 * The editor that this tab has of the file, or one for a file that can be edited. From then on it stays, whatever becomes
 * of the file: what has been typed is in it.
 */
function useFileEditorOf(
  place: FileEditorPlace | null,
  file: ExplorerFile | null,
  supportsEditing: boolean,
): FileEditorModel | undefined {
  // An editor already known for this tab is there on the first render, without waiting for the
  // search below.
  const [editor, setEditor] = useState(() => (place ? findFileEditor(place) : undefined));
  // What was left unsaved goes before what the host has.
  const [isLookedUp, setIsLookedUp] = useState(!isWeb);
  // The caller builds a new `place` on each render. The effect depends on its strings instead, or
  // it would search again every time.
  const { serverId, workspaceId, tabId, cwd, path } = place ?? {};
  useEffect(() => {
    if (!isWeb || !serverId || !workspaceId || !tabId || !cwd || !path) return;
    // Finding nothing also counts as looked up: only then may an editor be made from the host's
    // text, which would otherwise hide what was left unsaved.
    void findUnsavedEditor({ serverId, workspaceId, tabId, cwd, path }).then((left) => {
      if (left) setEditor(left);
      setIsLookedUp(true);
    });
  }, [serverId, workspaceId, tabId, cwd, path]);
  if (editor || !place || !file || !isLookedUp || !isEditableTextFile({ preview: file, supportsEditing }))
    return editor;
  const content = toEditorFile(file, readyVersion(place, file));
  // State is set while rendering, so React renders again at once, now with the editor, and the
  // check above returns early. That keeps this from looping. If a render is repeated before that,
  // `openFileEditor` finds the editor it made for this place instead of making a second one.
  if (content) setEditor(openFileEditor(place, content));
  return undefined;
}

function countLines({ kind, content = "" }: ExplorerFile): number | undefined {
  if (kind !== "text") return undefined;
  // Line breaks plus one: empty text gives 1, "a\nb" gives 2, and so does "a\n". Each search
  // starts one past the last hit, or it would find the same break forever.
  let count = 1;
  for (let at = content.indexOf("\n"); at >= 0; at = content.indexOf("\n", at + 1)) count += 1;
  return count;
}

const styles = StyleSheet.create(({ colors }) => ({
  pane: { flex: 1, minHeight: 0, backgroundColor: colors.surface0 },
}));
