import { useSettings } from "@/ui/settings/use-settings";
import { NativeGridTerminalEmulator } from "../grid/native-grid-terminal-emulator";
import { WebViewTerminalEmulator } from "../web-view/web-view-terminal-emulator";
import type { TerminalRendererProps } from "./terminal-renderer";
import { resolveTerminalRendererSelection } from "./terminal-renderer-selection";
import { UnsupportedNativeTerminal } from "./unsupported-native-terminal";

/** Draws a terminal with whatever the person and the host allow. */
export function TerminalEmulator(props: TerminalRendererProps) {
  const useLegacyTerminalRenderer = useSettings((settings) => settings.useLegacyTerminalRenderer);
  const { supportsTerminalInputModeReplay } = props;
  switch (resolveTerminalRendererSelection({ useLegacyTerminalRenderer, supportsTerminalInputModeReplay })) {
    case "update-host":
      return <UnsupportedNativeTerminal {...props} />;
    case "webview":
      return <WebViewTerminalEmulator {...props} />;
    case "grid":
      return <NativeGridTerminalEmulator {...props} />;
  }
}
