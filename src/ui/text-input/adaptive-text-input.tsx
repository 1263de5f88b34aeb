import { useEffect, useRef, type ComponentProps } from "react";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { createControlGeometry } from "../controls/control-geometry";
import { mergeRefs } from "../merge-refs";
import { EditingTextInput } from "./editing-text-input";
import type { EditingTextInputHandle } from "./editing-text-input-props";

type Props = ComponentProps<typeof EditingTextInput> & {
  /** A new value puts `initialValue` into the field, or empties it where there is none. */
  resetKey?: unknown;
};

/** The text field of forms and searches. It keeps its own text. */
export function AdaptiveTextInput({ ref, resetKey, initialValue, style, ...input }: Props) {
  const handle = useRef<EditingTextInputHandle>(null);
  const lastKey = useRef(resetKey);

  useEffect(() => {
    if (Object.is(lastKey.current, resetKey)) return;
    lastKey.current = resetKey;
    handle.current?.replaceText(initialValue ?? "");
  }, [resetKey, initialValue]);

  return (
    <EditingTextInput
      placeholderTextColor={useUnistyles().theme.colors.foregroundMuted}
      {...input}
      ref={mergeRefs(handle, ref)}
      initialValue={initialValue}
      style={[styles.ring, style, styles.text]}
    />
  );
}

const styles = StyleSheet.create((theme) => ({
  ring: createControlGeometry(theme).controlFocusRingColor,
  text: { color: theme.colors.foreground },
}));
