import type { ComponentProps } from "react";
import { StyleSheet } from "react-native-unistyles";
import { ComposerDock } from "@/chrome/composer-dock/composer-dock";
import { FileDropZone } from "@/composer/attachments/file-drop/file-drop-zone";

interface Props extends Pick<ComponentProps<typeof ComposerDock>, "children"> {
  /** When true, no files can be dropped on the conversation. */
  disabled?: boolean;
}

/** The frame of a conversation, be its agent there already or not: what was said, and below it the composer. */
export function ChatSurface({ disabled = false, children }: Props) {
  return (
    <FileDropZone disabled={disabled} style={styles.surface}>
      <ComposerDock>{children}</ComposerDock>
    </FileDropZone>
  );
}

const styles = StyleSheet.create(({ colors }) => ({ surface: { flex: 1, backgroundColor: colors.surface0 } }));
