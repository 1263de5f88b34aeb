import { useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import type { FileExplorerEntry } from "@/protocol/file-messages";
import { MaterialFileIcon } from "@/ui/file-icons/material-file-icon";
import { EditingTextInput } from "@/ui/text-input/editing-text-input";
import { TreeChevron } from "@/ui/tree-row/tree-chevron";
import { WORKSPACE_TREE_ICON_LABEL_GAP, WORKSPACE_TREE_ICON_SIZE } from "@/ui/tree-row/tree-row-metrics";
import { TreeRowName } from "@/ui/tree-row/tree-row-name";
import { treeRowStyle } from "@/ui/tree-row/tree-row-style";
import { useStableEvent } from "@/ui/use-stable-event";
import { COMPACT_ROW_HEIGHT } from "./row-height";

interface Props {
  depth: number;
  kind: FileExplorerEntry["kind"];
  initialName?: string;
  takesFocus?: boolean;
  /** Called once at most, with a name. `isLeaving`: the person went on to something else, rather than press Enter. */
  onCommit: (name: string, how: { isLeaving: boolean }) => void;
  onCancel: (how: { isLeaving: boolean }) => void;
  /** The row goes away while the name is still being typed, as when it is scrolled out of sight. */
  onPutAside: (name: string) => void;
}

/** Where a new file or folder gets its name, and an old one another. */
export function EntryNameInputRow(props: Props) {
  const { depth, kind, initialName = "", takesFocus = true, onCommit, onCancel, onPutAside } = props;
  const { t } = useTranslation();
  const { colors } = useUnistyles().theme;
  const [text, setText] = useState(initialName);
  const isFinished = useRef(false);
  const isFolder = kind === "directory";

  function finish(act: () => void): void {
    if (isFinished.current) return;
    isFinished.current = true;
    act();
  }
  const commit = (isLeaving: boolean) =>
    finish(() => {
      if (text.trim()) onCommit(text, { isLeaving });
      else onCancel({ isLeaving });
    });
  const putAside = useStableEvent(() => finish(() => onPutAside(text)));
  useEffect(() => putAside, [putAside]);

  return (
    <View style={[treeRowStyle({}, depth), styles.row]}>
      <View style={styles.content}>
        <DraftIcon kind={kind} name={text} />
        <EditingTextInput
          initialValue={initialName}
          autoFocus={takesFocus}
          selectTextOnFocus={initialName !== ""}
          placeholder={t(`workspace.fileExplorer.draft.${isFolder ? "folderPlaceholder" : "filePlaceholder"}`)}
          aria-label={t(`workspace.fileExplorer.draft.${isFolder ? "folderPlaceholder" : "filePlaceholder"}`)}
          placeholderTextColor={colors.foregroundExtraMuted}
          autoCapitalize="none"
          autoCorrect={false}
          spellCheck={false}
          returnKeyType="done"
          testID="file-explorer-name-input"
          onChangeText={setText}
          onSubmitEditing={() => commit(false)}
          onBlur={() => commit(true)}
          onKeyPress={({ nativeEvent: { key } }) => {
            if (key === "Escape") finish(() => onCancel({ isLeaving: false }));
          }}
          style={styles.input}
        />
      </View>
    </View>
  );
}

/** The name from when it is sent until the host's answer is there. */
export function SentNameRow({ depth, kind, name }: { depth: number; kind: FileExplorerEntry["kind"]; name: string }) {
  return (
    <View style={[treeRowStyle({ disabled: true }, depth), styles.row]} aria-busy>
      <View style={styles.content}>
        <DraftIcon kind={kind} name={name} />
        <TreeRowName>{name}</TreeRowName>
      </View>
    </View>
  );
}

function DraftIcon({ kind, name }: { kind: FileExplorerEntry["kind"]; name: string }) {
  if (kind === "directory") return <TreeChevron expanded={false} />;
  return <MaterialFileIcon fileName={name || "untitled"} size={WORKSPACE_TREE_ICON_SIZE} />;
}

const styles = StyleSheet.create(({ colors, text }) => ({
  row: { minHeight: { xs: COMPACT_ROW_HEIGHT, md: 0 } },
  content: { flex: 1, minWidth: 0, flexDirection: "row", alignItems: "center", gap: WORKSPACE_TREE_ICON_LABEL_GAP },
  input: {
    flex: 1,
    minWidth: 0,
    height: text.body.lineHeight,
    padding: 0,
    // Left with a name that the host refused, it would look like a file that is there.
    borderWidth: 1,
    borderColor: colors.foregroundExtraMuted,
    color: colors.foreground,
    fontSize: text.body.fontSize,
    fontWeight: text.body.fontWeight,
  },
}));
