import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { useHostRuntimeLastError, useHostRuntimeSnapshot } from "@/host-runtime/use-host-runtime";
import { Alert } from "@/ui/controls/alert";
import { settingsStyles } from "@/ui/settings-rows/settings-styles";

/** Why a host can't be reached. Nothing while there is no reason. */
export function HostConnectionError({ serverId }: { serverId: string }) {
  const reason = useHostRuntimeLastError(serverId)?.trim();
  return reason ? <ConnectionError serverId={serverId} reason={reason} /> : null;
}

/** The snapshot changes with every look at the host. */
function ConnectionError({ serverId, reason }: { serverId: string; reason: string }) {
  const { t } = useTranslation();
  const needsPassword = useHostRuntimeSnapshot(serverId)?.authFailureReason;
  return (
    <View style={settingsStyles.section}>
      <Alert
        size="sm"
        variant="error"
        title={reason}
        description={needsPassword ? t("settings.host.password.guidance") : undefined}
      />
    </View>
  );
}
