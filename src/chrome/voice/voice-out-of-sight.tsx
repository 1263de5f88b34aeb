/*
 * Floats a bar over the screen while voice is active for an agent and nothing that counts as
 * showing it is in sight. Voice state, that count and the agent's title come from three separate
 * sources, and the bar appears or goes as they change. Pressing the text uncovers the screen and
 * goes to the agent; the two buttons mute and stop.
 */
import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useStore } from "zustand";
import { toErrorMessage } from "@/base/error-message";
import { useVoice } from "@/host-runtime/voice/use-voice";
import { voiceInSight } from "@/host-runtime/voice/voice-in-sight";
import { uncoverScreen } from "@/panels/panel-state/uncover-screen";
import { navigateToAgent } from "@/replica/opening-workspaces/go-to-agent";
import { useSessionStore } from "@/session/use-session-store";
import { IconButton } from "@/ui/controls/icon-button";
import { Mic, MicOff, X } from "@/ui/icons";
import { HEADER_INNER_HEIGHT_MOBILE, WORKSPACE_SECONDARY_HEADER_HEIGHT } from "@/ui/layout";
import { useToast } from "@/ui/overlays/toast";

/**
 * Says that the microphone is open for an agent whose composer is somewhere else, leads there and closes it. An open
 * microphone is always shown.
 */
export function VoiceOutOfSight() {
  const { t } = useTranslation();
  // Stopping is asynchronous and the press handler doesn't wait for it, so a failure is caught
  // there and shown as a toast; otherwise it would be an unhandled rejection.
  const toast = useToast();
  const voice = useVoice();
  // Reduced to a boolean, so that a count going from 1 to 2 renders nothing anew.
  const isInSight = useStore(voiceInSight, (count) => count > 0);
  const { activeServerId: serverId, activeAgentId: agentId, isMuted, isVoiceSwitching } = voice;
  // Stands before the early return because hooks must run on each render, even with no agent. A
  // session or agent that isn't found gives no title, and the bar then shows the microphone's
  // state alone, without the dot.
  const title = useSessionStore(({ sessions }) => sessions.get(serverId ?? "")?.agents.get(agentId ?? "")?.title);
  // Also narrows both ids, so the press handler below can pass them on without null.
  if (serverId === null || agentId === null || isInSight) return null;
  return (
    <View pointerEvents="box-none" style={styles.place}>
      <View role="status" style={styles.bar} testID="voice-out-of-sight">
        <Pressable
          role="button"
          style={styles.agent}
          onPress={() => {
            uncoverScreen();
            navigateToAgent({ serverId, agentId });
          }}
        >
          <Text numberOfLines={1} style={styles.text}>
            {[t(isMuted ? "realtimeVoice.phases.muted" : "realtimeVoice.isOn"), title].filter(Boolean).join(" · ")}
          </Text>
        </Pressable>
        <IconButton
          icon={isMuted ? MicOff : Mic}
          label={isMuted ? t("realtimeVoice.actions.unmute") : t("realtimeVoice.actions.mute")}
          disabled={isVoiceSwitching}
          onPress={voice.toggleMute}
        />
        <IconButton
          icon={X}
          label={t("realtimeVoice.actions.stop")}
          disabled={isVoiceSwitching}
          onPress={() => void voice.stopVoice().catch((error: unknown) => toast.error(toErrorMessage(error)))}
        />
      </View>
    </View>
  );
}

/**
 * The place spans the width between its margins, but `box-none` lets touches beside the bar
 * through to what lies below. From the `md` breakpoint the bar stops at 360; on smaller screens it
 * may fill the place. Only the text part shrinks, so a long title is cut to one line while both
 * buttons keep their size.
 */
const styles = StyleSheet.create(({ colors, spacing, borderRadius, borderWidth, text }, { insets }) => ({
  place: {
    position: "absolute",
    // Below headers and tabs, where it covers nothing that can't be scrolled.
    top: insets.top + HEADER_INNER_HEIGHT_MOBILE + WORKSPACE_SECONDARY_HEADER_HEIGHT + spacing[2],
    left: spacing[4],
    right: spacing[4],
    alignItems: "center",
    zIndex: 1000,
  },
  bar: {
    maxWidth: { xs: "100%", md: 360 },
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[1],
    paddingLeft: spacing[4],
    paddingRight: spacing[1],
    paddingVertical: spacing[1],
    borderWidth: borderWidth[1],
    borderRadius: borderRadius.full,
    borderColor: colors.accent,
    backgroundColor: colors.surface2,
  },
  agent: { flexShrink: 1, minHeight: 36, justifyContent: "center" },
  text: { color: colors.foreground, ...text.bodyStrong },
}));
