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
 * The theme, for what there are many of. In a hidden panel a new theme draws nothing, so that it does not take the longer
 * the more lies open; the panel's first frame then has it.
 */
export function useThemeWhileActive(): Theme {
  const activity = use(PanelActivityContext);
  const subscribe = useCallback((listener: () => void) => activity.subscribe(changes, listener), [activity]);
  return useSyncExternalStore(subscribe, getTheme);
}
