import { createContext, use, useMemo } from "react";
import { createStore, type StoreApi } from "zustand/vanilla";
import { useStore } from "zustand";
import { useStoreWhileActive } from "@/device/panel-activity";
import { MicrophoneMeter, type VoiceTelemetrySnapshot } from "./microphone-meter";
import { disabledVoice, type VoiceRuntime, type VoiceRuntimeSnapshot } from "./voice-runtime";

/** Nothing outside of the provider. */
export const VoiceRuntimeContext = createContext<VoiceRuntime | null>(null);

export interface Voice
  extends VoiceRuntimeSnapshot, Pick<VoiceRuntime, "startVoice" | "stopVoice" | "toggleMute" | "isVoiceModeForAgent"> {}

const noVoice: StoreApi<VoiceRuntimeSnapshot> = createStore(() => disabledVoice);
const noMeter = new MicrophoneMeter();

/** The spoken conversation, and what can be done with it. It stays the same for as long as nothing has changed. */
export function useVoiceOptional(): Voice | null {
  const runtime = use(VoiceRuntimeContext);
  const state = useStoreWhileActive(runtime?.state ?? noVoice, (snapshot) => snapshot);
  return useMemo(
    () =>
      runtime && {
        ...state,
        startVoice: (serverId, agentId) => runtime.startVoice(serverId, agentId),
        stopVoice: () => runtime.stopVoice(),
        toggleMute: () => runtime.toggleMute(),
        isVoiceModeForAgent: (serverId, agentId) => runtime.isVoiceModeForAgent(serverId, agentId),
      },
    [runtime, state],
  );
}

/** For meters: it changes many times a second while the person speaks. */
export function useVoiceTelemetry(): VoiceTelemetrySnapshot {
  return useStore((use(VoiceRuntimeContext)?.meter ?? noMeter).state);
}
