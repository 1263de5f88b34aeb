import { useEffect } from "react";
import { useUnistyles } from "react-native-unistyles";
import { updateDesktopWindowChrome } from "@/device/desktop-window";

/** Gives the system's own part of the desktop window's title bar the colour of the app. */
export function WindowChromeLookSync() {
  const backgroundColor = useUnistyles().theme.colors.surface0;
  useEffect(() => {
    updateDesktopWindowChrome({ backgroundColor, trafficLightOffsetY: -4 }).catch((error: unknown) =>
      console.warn("[DesktopWindow] Failed to update window controls overlay", error),
    );
  }, [backgroundColor]);
  return null;
}
