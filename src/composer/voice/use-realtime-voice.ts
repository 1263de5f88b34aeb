import { useLayoutEffect } from "react";
import { useTranslation } from "react-i18next";
import { isAttemptCancelled } from "@/base/attempt-guard";
import { toErrorMessage } from "@/base/error-message";
import { useVoice, type Voice } from "@/host-runtime/voice/use-voice";
import { showVoice } from "@/host-runtime/voice/voice-in-sight";
import { useToast } from "@/ui/overlays/toast";
import { useRetainedPanelActive } from "@/ui/retained-panel";

interface VoicePartner {
  serverId: string | undefined;
  /** Absent where there is no agent yet. */
  agentId: string | undefined;
  isAgentRunning: boolean;
  isConnected: boolean;
  disabled: boolean;
}

export interface RealtimeVoice {
  voice: Voice;
  /** The agent and the person are talking. */
  isOn: boolean;
  toggle: () => void;
}

/** The spoken conversation of the app, as the composer of one agent sees it. */
export function useRealtimeVoice(partner: VoicePartner): RealtimeVoice {
  const { serverId, agentId, isAgentRunning, isConnected, disabled } = partner;
  const { t } = useTranslation();
  const toast = useToast();
  const voice = useVoice();
  const hasAgent = serverId !== undefined && agentId !== undefined;
  const isInSight = useRetainedPanelActive();
  const isPartner = hasAgent && voice.activeServerId === serverId && voice.activeAgentId === agentId;
  useLayoutEffect(() => (isPartner && isInSight ? showVoice() : undefined), [isPartner, isInSight]);
  const isOn = hasAgent && voice.isVoiceModeForAgent(serverId, agentId);
  return {
    voice,
    isOn,
    toggle() {
      if (!hasAgent || voice.isVoiceSwitching) return;
      // An open microphone can always be closed. Above the composer it says already that the host is away.
      if (!isOn && (disabled || !isConnected)) return;
      if (!isOn && isAgentRunning) return toast.error(t("composer.voice.interruptBeforeVoice"));
      const [switching, work] = isOn ? [voice.stopVoice(), "stop"] : [voice.startVoice(serverId, agentId), "start"];
      switching.catch((error: unknown) => {
        // The person has begun something else meanwhile, and that has the microphone now.
        if (isAttemptCancelled(error)) return;
        console.error(`[MessageInput] Failed to ${work} realtime voice`, error);
        if (error instanceof Error && error.message.trim()) toast.error(toErrorMessage(error));
      });
    },
  };
}
