/*
 * Shows a warning with a button to stop waiting for as long as the given host is not connected,
 * and nothing otherwise. It ends nothing itself: the button only calls onGiveUp.
 */
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { useHostName } from "@/host-runtime/use-hosts";
import { Alert } from "@/ui/controls/alert";
import { Button } from "@/ui/controls/button";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";

interface Props {
  serverId: string;
  onGiveUp: () => void;
}

/** Says why nothing happens while the host is gone on which something is being made, and lets the person out. */
export function HostWait({ serverId, onGiveUp }: Props) {
  const { t } = useTranslation();
  const isCompact = useIsCompactFormFactor();
  const host = useHostName(serverId);
  // Stays below the other hooks, which have to run in the same order on each render, whether or
  // not the host is connected.
  if (useHostRuntimeIsConnected(serverId)) return null;
  return (
    <View>
      <Alert
        variant="warning"
        title={t("newWorkspace.waiting.title", { host })}
        description={t("newWorkspace.waiting.description")}
      >
        <Button size={isCompact ? "md" : "sm"} variant="outline" onPress={onGiveUp}>
          {t("newWorkspace.waiting.stop")}
        </Button>
      </Alert>
    </View>
  );
}
