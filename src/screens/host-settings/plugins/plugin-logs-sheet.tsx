/*
 * Fetches the printed lines of one plugin from its host and shows them in a sheet, each with its
 * time and stream. One query feeds the whole view: its flags drive the refresh button in the
 * header, and its error, absence or data picks what the body shows. The sheet is visible for as
 * long as it is mounted, so the parent closes it by no longer rendering it.
 */
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { toErrorMessage } from "@/base/error-message";
import { useHostQuery } from "@/host-runtime/use-host-query";
import { requireClient } from "@/session/require-client";
import { Alert } from "@/ui/controls/alert";
import { Button } from "@/ui/controls/button";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";

interface Props {
  serverId: string;
  pluginId: string;
  onClose: () => void;
}

/** What a plugin has printed on its host. */
export function PluginLogsSheet({ serverId, pluginId, onClose }: Props) {
  const { t } = useTranslation();
  const { data, error, isLoading, isFetching, refetch } = useHostQuery(serverId, {
    queryKey: ["plugin-logs", serverId, pluginId],
    // The async wrapper turns a throw from the client lookup into a rejected promise, so an
    // offline host takes the same error path as a failed request.
    queryFn: async () => requireClient(serverId, "Plugin host is offline").getPluginLogs(pluginId),
    dataShape: "list",
    staleTimeMs: 0,
  });
  // Disabled during any fetch, the first one included, so presses cannot pile up requests.
  const actions = (
    <Button variant="outline" size="sm" disabled={isFetching} onPress={() => void refetch()}>
      {t(isFetching ? "settings.plugins.logs.refreshing" : "settings.plugins.logs.refresh")}
    </Button>
  );
  // The error is tested first, so a failed refresh shows the alert even if earlier lines are still
  // held. The next test catches both undefined and an empty list, and isLoading tells the two
  // texts apart. Lines keep the order in which the host returned them, with sequence as their key.
  return (
    <AdaptiveModalSheet
      visible
      onClose={onClose}
      header={{ title: t("settings.plugins.logs.title", { id: pluginId }), actions }}
      testID="plugin-logs-sheet"
    >
      {error ? (
        <Alert
          size="sm"
          variant="error"
          title={t("settings.plugins.logs.errorTitle")}
          description={toErrorMessage(error)}
        >
          <Button variant="outline" size="sm" onPress={() => void refetch()}>
            {t("settings.plugins.logs.refresh")}
          </Button>
        </Alert>
      ) : !data?.length ? (
        <Text style={styles.empty}>{t(`settings.plugins.logs.${isLoading ? "loading" : "empty"}`)}</Text>
      ) : (
        data.map(({ sequence, timestamp, stream, message }) => (
          <View key={sequence} style={styles.entry}>
            <Text style={[styles.origin, stream === "stderr" && styles.error]}>
              {timestamp} {stream}
            </Text>
            <Text selectable style={styles.message}>
              {message}
            </Text>
          </View>
        ))
      )}
    </AdaptiveModalSheet>
  );
}

const styles = StyleSheet.create(({ colors, fontFamily, spacing, text }) => ({
  empty: { padding: spacing[4], textAlign: "center", color: colors.foregroundMuted, ...text.body },
  entry: { paddingVertical: spacing[1] },
  origin: { color: colors.foregroundMuted, ...text.caption, fontFamily: fontFamily.mono },
  error: { color: colors.statusDanger },
  message: { color: colors.foreground, ...text.body, fontFamily: fontFamily.mono },
}));
