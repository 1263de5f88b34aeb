/*
 * Draws the web view that holds a terminal page and ties it to one TerminalBridge that lasts as
 * long as the component. Each drawing hands its props to the bridge, and events of the web view go
 * to it as well. When the bridge gives a page up, the generation rises and React puts a new web
 * view in its place, while the bridge and its longer patience remain. Touches are watched from
 * outside the page, so that a short tap brings up the keyboard.
 */
import { useEffect, useImperativeHandle, useLayoutEffect, useRef, useState } from "react";
import { Keyboard, View, type GestureResponderEvent } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { WebView } from "react-native-webview";
import { useOpenExternalUrl } from "@/ui/overlays/use-open-external-url";
import { useStableEvent } from "@/ui/use-stable-event";
import type { TerminalRendererProps } from "../renderer/terminal-renderer";
import { TERMINAL_GESTURE_LONG_PRESS_MS } from "../touch/terminal-gestures";
import { TerminalBridge } from "./terminal-bridge";
import { terminalEmulatorWebViewHtml } from "./terminal-page-html";

/**
 * Measured on each axis separately, not as a distance: a move of 8 by 8 still counts as a tap, 9
 * by 0 does not.
 */
const TOUCH_SLOP = 8;
/**
 * Made once, so each drawing gives the web view the same object.
 */
const source = { html: terminalEmulatorWebViewHtml };

/** Shows a terminal in a page of its own, as browsers do. */
export function WebViewTerminalEmulator({ ref, ...props }: TerminalRendererProps) {
  const { testId = "terminal-surface", xtermTheme } = props;
  // A ref and not state, so following a finger causes no drawing.
  const touch = useRef<{ x: number; y: number; startedAt: number; hasMoved: boolean } | null>(null);
  const [generation, setGeneration] = useState(0);
  const openUrl = useStableEvent(useOpenExternalUrl());
  // The function runs for the first drawing alone. Its props are just the starting point; later
  // ones arrive through update.
  const [bridge] = useState(
    () =>
      new TerminalBridge(props, {
        dismissKeyboard: () => Keyboard.dismiss(),
        openUrl,
        onReset: () => setGeneration((count) => count + 1),
      }),
  );
  // Taken out first: React Compiler leaves a component as it is where `ref` is given `bridge.setView`.
  const { setView } = bridge;
  useImperativeHandle(ref, () => bridge, [bridge]);
  // Has no dependencies on purpose: it runs after each drawing, and the bridge finds out for
  // itself what has changed.
  useLayoutEffect(() => bridge.update(props));
  useEffect(() => () => bridge.end(), [bridge]);

  function moveTouch({ nativeEvent: { pageX, pageY } }: GestureResponderEvent): void {
    const start = touch.current;
    // Stays set until the touch is over, so a finger that returns to its start has still moved.
    if (start && Math.max(Math.abs(pageX - start.x), Math.abs(pageY - start.y)) > TOUCH_SLOP) start.hasMoved = true;
  }
  function endTouch(): void {
    const start = touch.current;
    // A long press selects, and the keyboard would cover what it has selected.
    if (start && !start.hasMoved && Date.now() - start.startedAt < TERMINAL_GESTURE_LONG_PRESS_MS) {
      bridge.showKeyboard();
      // Told at once, without waiting for the focus message of the page.
      props.onFocus?.();
    }
    touch.current = null;
  }

  const background = { backgroundColor: xtermTheme.background ?? "#0b0b0b" };
  return (
    <View
      testID={testId}
      style={[styles.fill, background]}
      onTouchStart={({ nativeEvent: { pageX: x, pageY: y } }) => {
        touch.current = { x, y, startedAt: Date.now(), hasMoved: false };
      }}
      onTouchMove={moveTouch}
      onTouchEnd={endTouch}
      onTouchCancel={() => {
        // Forgets the start, so a touch that the system took over does not count as a tap.
        touch.current = null;
      }}
    >
      <WebView<object>
        key={generation}
        ref={setView}
        source={source}
        originWhitelist={["*"]}
        onShouldStartLoadWithRequest={({ url }) => bridge.mayLoad(url)}
        setSupportMultipleWindows={false}
        javaScriptCanOpenWindowsAutomatically={false}
        allowsLinkPreview={false}
        keyboardDisplayRequiresUserAction={false}
        hideKeyboardAccessoryView
        automaticallyAdjustContentInsets={false}
        contentInsetAdjustmentBehavior="never"
        nestedScrollEnabled
        bounces={false}
        overScrollMode="never"
        setBuiltInZoomControls={false}
        textZoom={100}
        onLoadStart={() => bridge.loadStarted()}
        onMessage={({ nativeEvent: { data } }) => bridge.receive(data)}
        onContentProcessDidTerminate={() => bridge.reset()}
        onRenderProcessGone={() => bridge.reset()}
        containerStyle={[styles.fill, background]}
        style={[styles.fill, background]}
      />
    </View>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1, minWidth: 0, minHeight: 0, overflow: "hidden" } });
