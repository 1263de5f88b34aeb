import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { definePanel } from "@/panels/registry/panel-registry";
import { CircleAlert } from "@/ui/icons";

const unavailable = "This plugin panel is unavailable";

/** A tab of a plugin that is not there keeps its place, since the plugin may come back. */
function PluginPanel() {
  return (
    <View style={styles.panel}>
      <Text style={styles.text}>{unavailable}.</Text>
    </View>
  );
}

export const pluginPanelRegistration = definePanel("plugin", {
  component: PluginPanel,
  useDescriptor: ({ pluginId }) => ({
    label: "Plugin unavailable",
    subtitle: pluginId,
    tooltip: unavailable,
    titleState: "ready",
    icon: CircleAlert,
    statusBucket: null,
  }),
});

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  panel: { flex: 1, alignItems: "center", justifyContent: "center", padding: spacing[4] },
  text: { color: colors.foregroundMuted, ...text.body },
}));
