import { Stack } from "expo-router";
import { SettingsFrame } from "@/screens/settings/frame/settings-frame";
import { useHostRuntimeBootstrapState } from "../start-up/bootstrap-provider";
import { StartupSplashScreen } from "../start-up/startup-splash-screen";
import { ThemedStack } from "../themed-stack";
import { useLatchedBoolean } from "../use-latched-boolean";

/**
 * All pages of the settings. They wait for the desktop shell's own daemon when the app starts, but not when it starts
 * anew later on: that may well have been asked for here.
 */
export function SettingsLayout() {
  const bootstrapState = useHostRuntimeBootstrapState();
  const hasStarted = useLatchedBoolean(bootstrapState.storeReady);
  if (!hasStarted) return <StartupSplashScreen bootstrapState={bootstrapState} />;
  return (
    <SettingsFrame>
      <ThemedStack>
        <Stack.Screen name="index" />
        <Stack.Screen name="[section]" />
        <Stack.Screen name="hosts/[serverId]/index" />
        <Stack.Screen name="hosts/[serverId]/[hostSection]" />
        <Stack.Screen name="hosts/[serverId]/projects/index" />
        <Stack.Screen name="hosts/[serverId]/projects/[projectId]" />
        <Stack.Screen name="hosts/[serverId]/plugins/[pluginId]/[screenId]" />
      </ThemedStack>
    </SettingsFrame>
  );
}
