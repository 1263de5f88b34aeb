import { useEffect, useId, useRef, useState } from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { usePaneFocus } from "@/panels/panes/pane-context";
import type { FocusFileTextAction } from "@/panels/workspace-files/focus-file-text";
import type { WorkspaceFileLocation } from "@/session/workspace-tabs/workspace-file-location";
import { useKeyboardActionHandler } from "@/ui/keyboard/use-keyboard-action-handler";
import { useStableEvent } from "@/ui/use-stable-event";
import { CodeFind } from "./code-find";
import { CodeView, type CodeEditing, type CodeViewMemory } from "./code-view";
import type { FileText } from "./file-text";
import type { FileViewTheme } from "./file-view-theme";

/** Where a text was left, and which line had been gone to by then. */
export interface CodePlace {
  memory: CodeViewMemory;
  revealed: string;
}

interface Props {
  text: FileText;
  filename: string;
  location: WorkspaceFileLocation;
  navigationRevision: number;
  theme: FileViewTheme;
  hasColors: boolean;
  editing?: CodeEditing;
  /** Only for an editor. */
  place?: CodePlace | undefined;
  onLeave?: (place: CodePlace) => void;
  /** Called with the view when it is there, and gives back what ends that. */
  onReady?: (code: CodeView) => (() => void) | void;
}

const frame = { height: "100%" };

/** A file's text with its find bar. A different file needs a component of its own, and one with another name does not. */
export function CodeViewFrame(props: Props) {
  const { text, filename, location, navigationRevision, theme, editing } = props;
  const [code, setCode] = useState<CodeView | null>(null);
  const { isInteractive } = usePaneFocus();
  const revealed = `${location.lineStart ?? 0} ${navigationRevision}`;

  const leave = useStableEvent((view: CodeView) => props.onLeave?.({ memory: view.remember(), revealed }));
  const open = useStableEvent((parent: HTMLDivElement) => {
    const { hasColors, place, onReady } = props;
    const looks = { fileName: filename, theme, hasColors };
    const view = new CodeView({ parent, text, ...looks, editing, memory: place?.memory });
    const end = onReady?.(view);
    setCode(view);
    return () => {
      leave(view);
      end?.();
      view.destroy();
    };
  });

  useKeyboardActionHandler({
    handlerId: useId(),
    actions: ["file-text.focus"],
    enabled: isInteractive && code !== null,
    priority: 100,
    handle(action) {
      if ((action as FocusFileTextAction).path !== location.path) return false;
      // Whoever has begun to type elsewhere goes on there.
      if (!document.activeElement?.matches("input, textarea, [contenteditable=true]")) code?.focus();
      return true;
    },
  });

  useEffect(() => code?.setTheme(theme), [code, theme]);
  useEffect(() => code?.setFileName(filename), [code, filename]);
  useEffect(() => {
    if (!editing) code?.follow(text);
  }, [code, text, editing]);
  const lastRevealed = useRef(props.place?.revealed);
  const { lineStart } = location;
  useEffect(() => {
    if (!code || !lineStart || lastRevealed.current === revealed) return;
    lastRevealed.current = revealed;
    code.reveal(lineStart);
  }, [code, lineStart, revealed]);

  return (
    <View style={styles.frame}>
      <div ref={open} style={frame} />
      {code && <CodeFind code={code} canReplace={editing !== undefined} active={isInteractive} />}
    </View>
  );
}

const styles = StyleSheet.create({ frame: { flex: 1, minHeight: 0 } });
