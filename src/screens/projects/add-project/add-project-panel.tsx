/*
 * Frames each page of the flow: a header with Back, the title and the host, then the input and the
 * results that the caller hands in, then the key hints. It holds no state of its own. Keys pressed
 * in the panel go to the flow through onKey, and the answer decides whether the default action
 * still follows.
 */
import type { ReactNode } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { IconButton } from "@/ui/controls/icon-button";
import { ArrowLeft } from "@/ui/icons";
import { Shortcut } from "@/ui/keyboard/shortcut";
import { useKeyboardShortcutsAvailable } from "@/ui/keyboard/use-keyboard-shortcuts-available";
import { TopPanel } from "@/ui/overlays/top-panel";
import type { AddProjectPage } from "./add-project-flow-state";

/**
 * Typed by page kind, so that a new kind does not compile until it has a title.
 */
const titles: Record<AddProjectPage["kind"], string> = {
  host: "Choose host",
  method: "Add project",
  "directory-search": "Search for directory",
  "github-search": "Clone from GitHub",
  "github-location": "Choose destination",
  "new-directory-parent": "Choose parent directory",
  "new-directory-name": "Name directory",
};

interface Props {
  page: AddProjectPage;
  /**
   * Undefined until a host is chosen, and again when the chosen one drops out of the list of
   * hosts.
   */
  hostLabel: string | undefined;
  hasPagesBelow: boolean;
  onKey: (key: string) => boolean;
  /**
   * From the first page the flow closes instead, so this may be called whatever hasPagesBelow
   * says.
   */
  onBack: () => void;
  onClose: () => void;
  input: ReactNode;
  /** What the page lists. */
  children: ReactNode;
}

export function AddProjectPanel({ page, hostLabel, hasPagesBelow, onKey, onBack, onClose, input, children }: Props) {
  return (
    <TopPanel
      label={`Add project: ${page.kind}`}
      onClose={onClose}
      onBack={onBack}
      onKeyDown={(event) => {
        // A key the flow has used loses its default action, so an arrow does not also move the
        // caret in the field. For Enter on a focused button the flow answers false, and the
        // button's own press goes ahead.
        const isHandled = onKey(event.key);
        if (isHandled) event.preventDefault();
        return isHandled;
      }}
    >
      <View style={styles.header}>
        {/* A button of its own for each page, or the focus would stay on it, and Enter would go back once more. */}
        {hasPagesBelow && <IconButton key={page.id} icon={ArrowLeft} label="Back" hidesTooltip onPress={onBack} />}
        <Text role="heading" numberOfLines={1} style={styles.title}>
          {titles[page.kind]}
        </Text>
        {hostLabel !== undefined && (
          <Text numberOfLines={1} style={styles.host}>
            {hostLabel}
          </Text>
        )}
      </View>
      {input}
      {children}
      <KeyHints closes={!hasPagesBelow} />
    </TopPanel>
  );
}

function KeyHints({ closes }: { closes: boolean }) {
  if (!useKeyboardShortcutsAvailable()) return null;
  // Each inner list is one shortcut, so "Navigate" draws two, Up and Down. The first key of each
  // serves as React key and must differ within a hint. Escape on the first page ends the flow,
  // hence the two texts.
  const hints = [
    { keys: [["Up"], ["Down"]], text: "Navigate" },
    { keys: [["Enter"]], text: "Select" },
    { keys: [["Esc"]], text: closes ? "Close" : "Back" },
  ];
  return (
    <View style={styles.footer}>
      {hints.map(({ keys, text }) => (
        <View key={text} style={styles.hint}>
          {keys.map((key) => (
            <Shortcut key={key[0]} keys={key} />
          ))}
          <Text style={styles.hintText}>{text}</Text>
        </View>
      ))}
    </View>
  );
}

/**
 * Title and host can both shrink, so long names are cut to one line instead of pushing each other
 * out. The minimum height holds with or without the Back button.
 */
const styles = StyleSheet.create(({ borderWidth, colors, spacing, text }) => ({
  header: { flexDirection: "row", alignItems: "center", gap: spacing[2], minHeight: 48, paddingHorizontal: spacing[4] },
  title: { flexShrink: 1, color: colors.foreground, ...text.bodyStrong },
  host: { flexShrink: 1, color: colors.foregroundMuted, ...text.body },
  footer: {
    flexDirection: "row",
    gap: spacing[4],
    paddingHorizontal: spacing[4],
    paddingVertical: spacing[2],
    borderTopWidth: borderWidth[1],
    borderTopColor: colors.border,
  },
  hint: { flexDirection: "row", alignItems: "center", gap: spacing[1] },
  hintText: { color: colors.foregroundMuted, ...text.caption },
}));
