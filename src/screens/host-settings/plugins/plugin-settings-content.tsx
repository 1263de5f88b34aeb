/*
 * Finds a settings screen among those of an installed plugin and renders its component inside two
 * boundaries. The outer one catches errors and offers a retry, the inner one supplies the plugin
 * and the host client. Before that, a chain of checks replaces the screen with a short text if
 * something it needs is missing.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useHostRuntimeClient, useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { usePluginProps } from "@/plugins/boundaries/plugin-props";
import { PluginRuntimeBoundary } from "@/plugins/boundaries/plugin-runtime-boundary";
import { SurfaceErrorBoundary } from "@/plugins/boundaries/surface-error-boundary";
import { useInstalledPlugin } from "@/plugins/registry/use-installed-plugins";
import { useHostFeature } from "@/session/host-features";
import { Button } from "@/ui/controls/button";

interface Props {
  serverId: string;
  pluginId: string;
  screenId: string;
}

/** A page of settings that a plugin brings and draws itself. */
export function PluginSettingsContent({ serverId, pluginId, screenId }: Props) {
  const { t } = useTranslation();
  // May be undefined, as may the client below; the hooks still all run first, since the returns
  // that follow would otherwise change their order.
  const plugin = useInstalledPlugin(serverId, pluginId);
  const isConnected = useHostRuntimeIsConnected(serverId);
  const isSupported = useHostFeature(serverId, "pluginSettings");
  const client = useHostRuntimeClient(serverId);
  const props = usePluginProps(serverId);
  const [resetKey, setResetKey] = useState(0);

  // From the broadest cause to the narrowest: offline, then a host without the feature, then a
  // missing plugin, screen or client. The first match decides the text.
  if (!isConnected) return <Text style={styles.muted}>{t("settings.plugins.screens.offline")}</Text>;
  if (!isSupported) return <Text style={styles.muted}>{t("settings.plugins.screens.update")}</Text>;
  const screen = plugin?.settingsScreens.find(({ id }) => id === screenId);
  if (!plugin || !screen || !client) {
    return <Text style={styles.muted}>{t("settings.plugins.screens.unavailable")}</Text>;
  }
  // Retry raises resetKey, for instance from 0 to 1, and the new value reaches the error boundary
  // as a prop.
  const renderError = (message: string) => (
    <View style={styles.failure}>
      <Text style={styles.muted}>{message}</Text>
      <Button variant="outline" size="sm" onPress={() => setResetKey(resetKey + 1)}>
        {t("common.actions.retry")}
      </Button>
    </View>
  );
  return (
    <SurfaceErrorBoundary
      installation={plugin}
      Surface={screen.Component}
      resetKey={resetKey}
      renderError={renderError}
    >
      <PluginRuntimeBoundary plugin={plugin} client={client}>
        <screen.Component {...props} />
      </PluginRuntimeBoundary>
    </SurfaceErrorBoundary>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  muted: { color: colors.foregroundMuted, ...text.body },
  failure: { alignItems: "flex-start", gap: spacing[3] },
}));
