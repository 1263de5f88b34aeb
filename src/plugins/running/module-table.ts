import * as reactQuery from "@tanstack/react-query";
import { useSyncExternalStore } from "react";
// oxlint-disable-next-line no-restricted-imports -- plugins get all of it
import * as reactNative from "react-native";
import * as zod from "zod";
import { openExternalUrl } from "@/device/open-external-url";
import * as pluginSdk from "@/protocol/plugin-sdk";
import { ExternalLink } from "@/ui/controls/external-link";
import { SettingsAction } from "@/ui/settings-rows/settings-action";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsInput } from "@/ui/settings-rows/settings-input";
import { SettingsRow } from "@/ui/settings-rows/settings-row";
import { SettingsGroup, SettingsSection } from "@/ui/settings-rows/settings-section";
import { SettingsSelect } from "@/ui/settings-rows/settings-select";
import { SettingsSwitch } from "@/ui/settings-rows/settings-switch";
import * as clientHooks from "../kit/client-hooks";
import { pluginReactNativeRuntime } from "../kit/react-native-kit";
import { useSettings } from "../kit/use-settings";
import type { PluginClientRuntime } from "./client-runtime";
import { pluginJsxRuntime, pluginReact } from "./plugin-react";

const settingsKit = {
  SettingsGroup,
  SettingsSection,
  SettingsCard,
  SettingsRow,
  SettingsSwitch,
  SettingsSelect,
  SettingsInput,
  SettingsAction,
  ExternalLink,
};

/** The same for all plugins: the app's own instances, so that what plugins draw belongs to the app's tree. */
const sharedModules = new Map<string, unknown>([
  ["@ravaviva/plugin", pluginSdk],
  ["@ravaviva/plugin/client/react-native", pluginReactNativeRuntime],
  ["@ravaviva/plugin/client/ui", settingsKit],
  ["@tanstack/react-query", reactQuery],
  ["react", pluginReact],
  ["react/jsx-runtime", pluginJsxRuntime],
  ["react-native", reactNative],
  ["zod", zod],
]);

/** Gives a plugin's code the modules that it may import. It is what they are promised, not a wall around them. */
export function createModuleTable({ hosts }: PluginClientRuntime): (name: string) => unknown {
  return (name) => {
    if (name === "@ravaviva/plugin/client") {
      return {
        ...clientHooks,
        useSettings,
        openExternalUrl,
        ravAvivaClient: hosts.ravAvivaClient,
        useHosts: () => useSyncExternalStore(hosts.subscribe, hosts.getSnapshot),
      };
    }
    if (!sharedModules.has(name)) throw new Error(`Module "${name}" is not available in plugin client code`);
    return sharedModules.get(name);
  };
}
