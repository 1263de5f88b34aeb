import { useState } from "react";
import { useTranslation } from "react-i18next";
import { StyleSheet } from "react-native-unistyles";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { planTimelineCatchUpAfter } from "@/session/timeline/timeline-fetch-plans";
import { useSessionStore } from "@/session/use-session-store";
import { Button } from "@/ui/controls/button";
import { useToast } from "@/ui/overlays/toast";
import { useStreamOwner } from "./stream-owner";

/** After a jump to something long past, not all is held that came after it: here the next of it can be fetched. */
export function MissingMessages({ after: seq }: { after: number }) {
  const { t } = useTranslation();
  const toast = useToast();
  const { serverId, agentId } = useStreamOwner();
  const [isLoading, setLoading] = useState(false);
  async function load() {
    const range = useSessionStore.getState().sessions.get(serverId)?.agentTimelineCursor.get(agentId);
    if (!range) return;
    setLoading(true);
    try {
      const plan = { ...planTimelineCatchUpAfter({ epoch: range.epoch, seq }), mergeWindow: true as const };
      await getHostRuntimeStore().fetchAgentTimeline(serverId, agentId, plan);
    } catch {
      toast.error(t("agentStream.historyLoadFailed"));
    }
    setLoading(false);
  }
  return (
    <Button size="sm" variant="ghost" loading={isLoading} onPress={() => void load()} style={styles.button}>
      {t("agentStream.showMissing")}
    </Button>
  );
}

const styles = StyleSheet.create(({ spacing }) => ({ button: { alignSelf: "center", marginVertical: spacing[4] } }));
