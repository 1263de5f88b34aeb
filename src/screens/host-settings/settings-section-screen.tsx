import { useLocalSearchParams } from "expo-router";
import { ComingScreen } from "../first-light/coming-screen";
import { HostsScreen } from "./hosts-screen";

/** A section of the app's own settings. Of them only that with the hosts is there yet. */
export function SettingsSectionScreen() {
  return useLocalSearchParams()["section"] === "general" ? <HostsScreen /> : <ComingScreen />;
}
