/*
 * Chooses how a file that was read is shown: as a page, as rendered markdown, as source, as an
 * image, or as a notice that it cannot be shown. The kind of the file decides first; for text, the
 * mode, the requested line and the file's extension follow. It reads nothing itself and keeps no
 * state, so what is drawn follows from the props.
 */
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { getFileNameFromPath } from "@/base/file-names";
import type { ExplorerFile } from "@/panels/workspace-files/explorer-file";
import type { WorkspaceFileLocation } from "@/session/workspace-tabs/workspace-file-location";
import { AfterAMoment } from "@/ui/after-a-moment";
import { ZoomableImage } from "@/ui/image-viewer/zoomable-image";
import { ScrollView } from "@/ui/scroll-view";
import { FileHtmlPreview } from "../previews/file-html-preview";
import { FileMarkdownPreview } from "../previews/file-markdown-preview";
import { FileSourceView } from "../previews/file-source-view";
import { ExplorerNotice } from "../tree/explorer-notice";
import type { FileViewMode } from "./file-panel-bar";
import { filePreviewRenderKind } from "./file-render-kind";
import { formatFileSize } from "./format-file-size";

interface Props {
  preview: ExplorerFile | null;
  mode: FileViewMode;
  /**
   * Matters only while `preview` is null; an earlier preview stays visible during another load.
   */
  isLoading: boolean;
  location: WorkspaceFileLocation;
  navigationRevision: number;
  /** Of an image, as soon as there is one. */
  imagePreviewUri: string | null;
}

/** A file to look at. */
export function FilePreviewBody({ preview, mode, isLoading, location, navigationRevision, imagePreviewUri }: Props) {
  const { t } = useTranslation();
  const { path, lineStart } = location;
  // Null means either not there yet or nothing to show, and `isLoading` tells the two apart.
  if (!preview) {
    if (!isLoading) return <ExplorerNotice testID="file-preview-unsupported" text={t("panels.file.noPreview")} />;
    return (
      <AfterAMoment>
        <ExplorerNotice testID="file-preview-loading" text={t("panels.file.loading")} isLoading />
      </AfterAMoment>
    );
  }
  if (preview.kind === "text") {
    // Text that comes without content is shown as an empty file.
    const { content = "", size } = preview;
    // A requested line wins over preview mode, since line numbers belong to the source:
    // "README.md" with `lineStart` 12 opens as source, without it as markdown. Files such as
    // "main.ts" give null in either mode.
    const renderKind = lineStart || mode === "source" ? null : filePreviewRenderKind(path);
    if (renderKind === "html") return <FileHtmlPreview html={content} testID="file-html-preview" />;
    if (renderKind === "markdown")
      return (
        <ScrollView style={styles.body}>
          <FileMarkdownPreview source={content} />
        </ScrollView>
      );
    return (
      <FileSourceView
        content={content}
        filename={path}
        location={location}
        navigationRevision={navigationRevision}
        size={size}
        tooLargeMessage={t("panels.file.tooLargeToDisplay")}
      />
    );
  }
  if (preview.kind === "image") {
    // The file can be there before its image has a URI, so this waits a second time.
    if (!imagePreviewUri)
      return (
        <AfterAMoment>
          <ExplorerNotice text={t("panels.file.loading")} isLoading />
        </AfterAMoment>
      );
    return (
      <View testID="image-file-preview" style={styles.body}>
        <ZoomableImage uri={imagePreviewUri} accessibilityLabel={getFileNameFromPath(path)} style={styles.body} />
      </View>
    );
  }
  // Reached by what is neither text nor image. The size goes on a second line, such as "2.0 KB"
  // for 2048 bytes.
  return <ExplorerNotice text={`${t("panels.file.binaryPreviewUnavailable")}\n${formatFileSize(preview.size)}`} />;
}

/**
 * `minHeight: 0` lets the body become smaller than its content, which then scrolls inside it.
 */
const styles = StyleSheet.create({ body: { flex: 1, minHeight: 0 } });
