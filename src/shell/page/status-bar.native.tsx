import { StatusBar as SystemStatusBar } from "expo-status-bar";
import { useUnistyles } from "react-native-unistyles";

/** The phone's clock and signs, in letters that can be read on the app's theme. */
export function StatusBar() {
  return <SystemStatusBar style={useUnistyles().theme.colorScheme === "dark" ? "light" : "dark"} />;
}
