import { keepAwake, letSleep } from "@/device/keep-awake";
import { createLoudspeaker } from "@/device/sound/create-loudspeaker";
import { getMicrophone } from "@/device/sound/get-microphone";
import { sessionStore } from "@/session/session-store";
import { hostPorts } from "../session/host-ports";
import { VoiceAudioEngine } from "./audio-engine";
import { VoiceRuntime } from "./voice-runtime";

function createVoice() {
  const engine = new VoiceAudioEngine({
    microphone: getMicrophone(),
    loudspeaker: createLoudspeaker(),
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
    showError: (text) => hostPorts.showError.current?.(text),
  });
  return { engine, runtime };
}

let voice: ReturnType<typeof createVoice> | undefined;
let ending: ReturnType<typeof setTimeout> | undefined;

/** The app's one spoken conversation. Asking for it opens nothing. */
export const getVoice = (): VoiceRuntime => (voice ??= createVoice()).runtime;

/**
 * Lets the hosts reach the spoken conversation, and plays what agents say outside of it. The returned function ends
 * both for good, unless this is called again at once: in development React mounts everything twice.
 */
export function connectVoice(): () => void {
  clearTimeout(ending);
  const { engine, runtime } = (voice ??= createVoice());
  const disconnects = [hostPorts.voice.connect(runtime), hostPorts.audioEngine.connect(engine)];
  return () => {
    ending = setTimeout(async () => {
      voice = undefined;
      await runtime.destroy().catch((error: unknown) => console.error("[Voice] Failed to end", error));
      for (const disconnect of disconnects) disconnect();
    }, 0);
  };
}
