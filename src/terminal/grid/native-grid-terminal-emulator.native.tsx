/*
 * Joins a GridTerminal to React: props and layout go in, and the screen and selection come back
 * through its store and are drawn. Parents steer it through the ref, while touches and typed text
 * reach the same terminal from the views. The terminal and its touch handling are made once and
 * live as long as the component; the stream is started and stopped by an effect. Props that change
 * later are handed over after each render.
 */
import { useEffect, useImperativeHandle, useLayoutEffect, useState } from "react";
import { Keyboard, Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useStore } from "zustand";
import { hasPendingTerminalModifiers } from "../input/modifier-latch";
import { EMPTY_TERMINAL_KEY_MODIFIERS } from "../input/terminal-keys";
import type { TerminalRendererProps } from "../renderer/terminal-renderer";
import { GridTerminal } from "./grid-terminal";
import { createGridTouches } from "./grid-touches";
import { TerminalGridView } from "./terminal-grid-view";
import { TerminalInput } from "./terminal-input";

const frames = {
  request: (run: () => void) => requestAnimationFrame(run),
  cancel: (frame: number) => cancelAnimationFrame(frame),
};

/** Emulates the terminal in the app itself, and draws it with the phone's own views. */
export function NativeGridTerminalEmulator({ ref, ...props }: TerminalRendererProps) {
  const { streamKey, testId = "terminal-surface", xtermTheme, scrollbackLines, fontFamily, fontSize } = props;
  const { isKeyboardVisible = false, focusRequestToken = 0, resizeRequestToken = 0 } = props;
  // Made on the first render only. Props passed here are just the first ones; later ones arrive
  // through the update below.
  const [terminal] = useState(() => new GridTerminal(props, frames));
  const [touches] = useState(() => createGridTouches(terminal));
  // Taken out first: React Compiler leaves a component as it is where `ref` is given `terminal.setInput`.
  const { setInput } = terminal;
  // Any change of the store draws the component again, also one that touches neither of these two
  // values.
  const { screen, selection } = useStore(terminal.store);

  // Depends on the terminal alone, so the parent's handle stays the same from render to render.
  // Nothing in it reads props, which could have grown old by then.
  useImperativeHandle(
    ref,
    () => ({
      writeOutput: (bytes) => terminal.write(bytes),
      restoreOutput: (bytes) => terminal.restore(bytes),
      renderSnapshot: (state) => terminal.show(state),
      adoptSize: (size) => terminal.adoptSize(size),
      followOutput: () => terminal.returnToBottom(),
      paste: (text) => terminal.paste(text),
      copySelection: (clipboard) => terminal.copySelection(clipboard),
      clear: () => terminal.clear(),
      claimSize: () => terminal.reportSize({ shouldClaim: true, forceClaim: true }),
      showKeyboard: () => terminal.input?.showKeyboard(),
      blur() {
        terminal.input?.blur();
        Keyboard.dismiss();
      },
    }),
    [terminal],
  );
  // Without a list of dependencies this runs after every render. As a layout effect it comes
  // before the effects below, so a start already finds the newest props.
  useLayoutEffect(() => terminal.update(props));
  // Another stream or another scrollback length stops the old run and starts a new one. The touch
  // is put to rest first, so that a long press still waiting cannot begin a selection after the
  // stop.
  useEffect(() => {
    const stop = terminal.start({ streamKey, scrollbackLines });
    return () => {
      touches.rest();
      stop();
    };
  }, [terminal, touches, streamKey, scrollbackLines]);
  // Zero means that nothing has been asked for. A higher token acts when it changes, and also when
  // the component is mounted with it.
  useEffect(() => {
    if (resizeRequestToken > 0) terminal.reportSize({ shouldClaim: false });
  }, [terminal, resizeRequestToken]);
  useEffect(() => {
    if (focusRequestToken > 0) terminal.input?.focus();
  }, [terminal, focusRequestToken]);

  /** A key that is no text goes together with those that are held on the virtual keyboard, as text does. */
  function pressKey(key: string): void {
    // The modifiers are read before the key is reported, since the parent lets go of them
    // afterwards. It is told to do so only if one was held.
    const { pendingModifiers: held = EMPTY_TERMINAL_KEY_MODIFIERS } = props;
    props.onTerminalKey?.({ key, ...held, meta: false });
    if (hasPendingTerminalModifiers(held)) props.onPendingModifiersConsumed?.();
  }

  // The button stands beside the surface and not inside it: the surface claims each touch in the
  // capture phase, so a press on a button within it would not arrive. The layout is taken from the
  // outer view, whose size does not depend on whether the button is shown.
  return (
    <View
      testID={testId}
      onLayout={({ nativeEvent: { layout } }) => terminal.setLayout(layout)}
      style={[styles.root, { backgroundColor: xtermTheme.background }]}
    >
      <View accessible={false} style={styles.surface} {...touches.panHandlers}>
        {screen && (
          <TerminalGridView
            state={screen.viewport}
            xtermTheme={xtermTheme}
            fontFamily={fontFamily}
            fontSize={fontSize}
            selection={selection}
            onCellMetricsChange={(metrics) => terminal.setMetrics(metrics)}
            style={styles.surface}
          />
        )}
        <TerminalInput
          ref={setInput}
          isKeyboardVisible={isKeyboardVisible}
          onFocus={() => props.onFocus?.()}
          onInput={(text) => terminal.type(text)}
          onTerminalKey={pressKey}
        />
      </View>
      {screen?.scroll.mode === "scrolled" && (
        <Pressable
          role="button"
          aria-label="Bottom"
          testID="terminal-follow-bottom"
          hitSlop={12}
          onPress={() => terminal.returnToBottom()}
          style={styles.bottom}
        >
          <Text style={styles.bottomLabel}>Bottom</Text>
        </Pressable>
      )}
    </View>
  );
}

/**
 * The button is placed absolutely, so it lies over the grid and takes no rows from it.
 */
const styles = StyleSheet.create({
  root: { flex: 1, minWidth: 0, minHeight: 0, overflow: "hidden" },
  surface: { flex: 1, minWidth: 0, minHeight: 0 },
  bottom: {
    position: "absolute",
    right: 12,
    bottom: 12,
    borderRadius: 12,
    paddingHorizontal: 12,
    paddingVertical: 6,
    backgroundColor: "rgba(32, 32, 32, 0.86)",
  },
  bottomLabel: { color: "#f5f5f5", fontSize: 12, fontWeight: "600" },
});
