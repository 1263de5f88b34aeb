import { useMemo } from "react";
import { useStore } from "zustand";
import { useStoreWhileActive } from "@/device/panel-activity";
import { getVoice } from "./get-voice";
import type { VoiceTelemetrySnapshot } from "./microphone-meter";
import type { VoiceRuntime, VoiceRuntimeSnapshot } from "./voice-runtime";

export interface Voice
  extends VoiceRuntimeSnapshot, Pick<VoiceRuntime, "startVoice" | "stopVoice" | "toggleMute" | "isVoiceModeForAgent"> {}

/** The spoken conversation, and what can be done with it. It stays the same for as long as nothing has changed. */
export function useVoice(): Voice {
  const runtime = getVoice();
  const state = useStoreWhileActive(runtime.state, (snapshot) => snapshot);
  return useMemo(
    () => ({
      ...state,
      startVoice: (serverId, agentId) => runtime.startVoice(serverId, agentId),
      stopVoice: () => runtime.stopVoice(),
      toggleMute: () => runtime.toggleMute(),
      isVoiceModeForAgent: (serverId, agentId) => runtime.isVoiceModeForAgent(serverId, agentId),
    }),
    [runtime, state],
  );
}

/** For meters: it changes many times a second while the person speaks. */
export function useVoiceTelemetry(): VoiceTelemetrySnapshot {
  return useStore(getVoice().meter.state);
}
