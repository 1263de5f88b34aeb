import { View } from "react-native";
import type { TerminalRendererProps } from "./terminal-renderer";

export function TerminalEmulator(_props: TerminalRendererProps) {
  return <View />;
}
