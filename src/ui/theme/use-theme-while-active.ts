import { use, useCallback, useSyncExternalStore } from "react";
import { StyleSheet, UnistyleDependency, UnistylesRuntime } from "react-native-unistyles";
import { PanelActivityContext } from "@/device/panel-activity";
import type { Theme } from "./themes";

const changes = {
  subscribe: (listener: () => void) =>
    StyleSheet.addChangeListener((changed) => {
      if (changed.includes(UnistyleDependency.Theme)) listener();
    }),
};

const getTheme = (): Theme => UnistylesRuntime.getTheme();

/**
 * The theme, for components of which there are many. In a hidden panel they are not drawn again for a new theme, so
 * that a change does not take longer the more panels are open. The panel's next frame in sight has the new theme.
 */
export function useThemeWhileActive(): Theme {
  const activity = use(PanelActivityContext);
  const subscribe = useCallback((listener: () => void) => activity.subscribe(changes, listener), [activity]);
  return useSyncExternalStore(subscribe, getTheme);
}
