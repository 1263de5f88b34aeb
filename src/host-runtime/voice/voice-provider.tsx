/*
 * Builds an audio engine and the runtime of the spoken conversation as a pair that call each
 * other: the engine hands on captured sound, levels and interruptions, and the runtime drives the
 * engine. While the component is mounted, hosts reach both through hostPorts, and the components
 * below get the runtime from the context.
 */
import { useEffect, useState, type ReactNode } from "react";
import { keepAwake, letSleep } from "@/device/keep-awake";
import { createLoudspeaker } from "@/device/sound/create-loudspeaker";
import { getMicrophone } from "@/device/sound/get-microphone";
import { sessionStore } from "@/session/session-store";
import { hostPorts } from "../session/host-ports";
import { VoiceAudioEngine } from "./audio-engine";
import { VoiceRuntimeContext } from "./use-voice";
import { VoiceRuntime } from "./voice-runtime";

function createVoice() {
  const engine = new VoiceAudioEngine({
    microphone: getMicrophone(),
    loudspeaker: createLoudspeaker(),
    // These callbacks name runtime before its const below is set, so the engine may call them only
    // after that; any earlier, the call would throw.
    onSound: (pcm) => runtime.handleCapturePcm(pcm),
    onLevel: (level) => runtime.handleCaptureVolume(level),
    onInterruption: () =>
      runtime
        .stopVoice()
        .catch((error: unknown) => console.error("[VoiceEngine] Failed to stop after audio interruption:", error)),
  });
  const runtime = new VoiceRuntime({
    engine,
    getServerInfo: (serverId) => sessionStore.getState().sessions.get(serverId)?.serverInfo ?? null,
    activateKeepAwake: keepAwake,
    deactivateKeepAwake: letSleep,
  });
  let ending: ReturnType<typeof setTimeout> | undefined;

  /**
   * Lets the hosts reach it. Gives back what ends it for good, unless it is connected again at once: in development React
   * mounts everything twice.
   */
  function connect(): () => void {
    clearTimeout(ending);
    const disconnects = [hostPorts.voice.connect(runtime), hostPorts.audioEngine.connect(engine)];
    return () => {
      // Runs only after the current synchronous work, so a connect within the same pass can still
      // clear it. A destroy that had begun could not be taken back.
      ending = setTimeout(async () => {
        await runtime
          .destroy()
          .catch((error: unknown) => console.error("[VoiceProvider] Failed to destroy voice runtime", error));
        for (const disconnect of disconnects) disconnect();
      }, 0);
    };
  }
  return { runtime, connect };
}

/** Holds the app's one spoken conversation, and plays what agents say outside of it. */
export function VoiceProvider({ children }: { children: ReactNode }) {
  // Passes the function itself, so that later renders build no second engine.
  const [{ runtime, connect }] = useState(createVoice);
  useEffect(connect, [connect]);
  return <VoiceRuntimeContext value={runtime}>{children}</VoiceRuntimeContext>;
}
