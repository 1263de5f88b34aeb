import { useState, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useStore } from "zustand";
import { Keyboard, KeyboardOff } from "@/ui/icons";
import { useToast } from "@/ui/overlays/toast";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { TerminalPasteAction } from "./terminal-action-button";
import type { TerminalPaneModel } from "./terminal-pane-model";
import { pasteTerminalClipboard } from "./terminal-clipboard";
import { useHasClipboardText } from "./use-has-clipboard-text";
import {
  getTerminalVirtualKeyboardControlId,
  TERMINAL_VIRTUAL_KEYBOARD_ROWS,
  type TerminalVirtualKeyboardControl,
} from "./virtual-keyboard-rows";

const modifierLabels = { ctrl: "Ctrl", shift: "Shift", alt: "Alt" };

interface Props {
  model: TerminalPaneModel;
  isKeyboardVisible: boolean;
}

/** The keys that phones lack, for a terminal on a compact screen. */
export function TerminalVirtualKeyboard({ model, isKeyboardVisible }: Props) {
  const { t } = useTranslation();
  const toast = useToast();
  const pendingModifiers = useStore(model.store, (state) => state.pendingModifiers);
  // What was selected is no longer so when it has been copied.
  const hasSelection = useStore(model.store, (state) => state.hasSelection);
  const [hasClipboardText, refreshClipboard] = useHasClipboardText(`${isKeyboardVisible} ${hasSelection}`);
  const [toggle, setToggle] = useState({ isKeyboardVisible, isShown: isKeyboardVisible });
  if (toggle.isKeyboardVisible !== isKeyboardVisible) setToggle({ isKeyboardVisible, isShown: isKeyboardVisible });

  function toggleKeyboard(): void {
    setToggle({ isKeyboardVisible, isShown: !toggle.isShown });
    if (toggle.isShown) model.renderer?.blur();
    else model.renderer?.showKeyboard();
    model.requestSize();
  }
  async function paste(): Promise<void> {
    model.requestSize();
    // As with the other keys: left on this one, the focus would have Enter paste once more.
    model.requestFocus();
    const obstacle = await pasteTerminalClipboard((text) => model.renderer?.paste(text));
    if (obstacle) toast.error(t(`workspace.terminal.${obstacle}`));
    refreshClipboard();
  }

  function renderControl(control: TerminalVirtualKeyboardControl) {
    if (control.type === "key") {
      const { id, label, name, key } = control.button;
      return (
        <VirtualKey id={id} name={name} onPress={() => model.pressVirtualKey(key)}>
          <Text style={styles.label}>{label}</Text>
        </VirtualKey>
      );
    }
    if (control.type === "paste")
      return <TerminalPasteAction hasClipboardText={hasClipboardText} onPaste={() => void paste()} />;
    if (control.type === "keyboardToggle") {
      const name = toggle.isShown ? "Hide keyboard" : "Show keyboard";
      return (
        <VirtualKey testID="terminal-keyboard-toggle" name={name} onPress={toggleKeyboard}>
          <ThemedIcon icon={toggle.isShown ? KeyboardOff : Keyboard} size={16} color={foregroundMuted} />
        </VirtualKey>
      );
    }
    const { modifier } = control;
    const isHeld = pendingModifiers[modifier];
    return (
      <VirtualKey
        id={modifier}
        name={modifierLabels[modifier]}
        isHeld={isHeld}
        onPress={() => {
          model.toggleModifier(modifier);
          model.requestFocus();
        }}
      >
        <Text style={[styles.label, isHeld && styles.labelHeld]}>{modifierLabels[modifier]}</Text>
      </VirtualKey>
    );
  }

  return (
    <View testID="terminal-virtual-keyboard" style={styles.keyboard}>
      {TERMINAL_VIRTUAL_KEYBOARD_ROWS.map((row) => (
        <View key={row.map(getTerminalVirtualKeyboardControlId).join(":")} style={styles.row}>
          {row.map((control) => (
            <View key={getTerminalVirtualKeyboardControlId(control)} style={styles.slot}>
              {renderControl(control)}
            </View>
          ))}
        </View>
      ))}
    </View>
  );
}

function VirtualKey({
  id,
  testID,
  name,
  isHeld,
  onPress,
  children,
}: {
  id?: string;
  testID?: string;
  name: string;
  isHeld?: boolean;
  onPress: () => void;
  children: ReactNode;
}) {
  return (
    <Pressable
      role="button"
      aria-label={name}
      aria-pressed={isHeld}
      testID={testID ?? `terminal-key-${id}`}
      hitSlop={5}
      onPress={onPress}
      style={({ pressed }) => [styles.key, pressed && styles.pressed, isHeld && styles.held]}
    >
      {children}
    </Pressable>
  );
}

const styles = StyleSheet.create((theme) => ({
  keyboard: {
    gap: theme.spacing[2],
    padding: theme.spacing[2],
    borderTopWidth: 1,
    borderTopColor: theme.colors.border,
    backgroundColor: theme.colors.surface0,
  },
  row: { flexDirection: "row", gap: theme.spacing[1] },
  slot: { flex: 1, minWidth: 0, flexDirection: "row" },
  key: {
    flex: 1,
    minWidth: 0,
    height: 34,
    alignItems: "center",
    justifyContent: "center",
    borderWidth: 1,
    borderColor: theme.colors.border,
    borderRadius: theme.borderRadius.md,
    backgroundColor: theme.colors.surface1,
  },
  pressed: { backgroundColor: theme.colors.surface2 },
  held: { borderColor: theme.colors.primary },
  label: { ...theme.text.bodyStrong, color: theme.colors.foregroundMuted },
  labelHeld: { color: theme.colors.foreground },
}));
