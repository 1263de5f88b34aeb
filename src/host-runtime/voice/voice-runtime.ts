import { fromByteArray } from "base64-js";
import { createStore } from "zustand/vanilla";
import { AttemptGuard } from "@/base/attempt-guard";
import { toErrorMessage } from "@/base/error-message";
import type { PayloadOf } from "@/client/message-types";
import { replaceFields } from "@/session/session-access";
import type { ServerInfo } from "@/session/session-state";
import { AssistantPlayback } from "./assistant-playback";
import type { VoiceAudioEngine } from "./audio-engine";
import { MicrophoneMeter } from "./microphone-meter";
import { ThinkingCue } from "./thinking-cue";
import { resolveVoiceUnavailableMessage } from "./voice-readiness";

/** How voice mode reaches one host. */
export interface VoiceSessionAdapter {
  serverId: string;
  /** Fails with words for the person when the host refuses. */
  setVoiceMode: (enabled: boolean, agentId?: string) => Promise<unknown>;
  sendVoiceAudioChunk: (audio: string, format: string) => Promise<void>;
  audioPlayed: (id: string) => Promise<void>;
  setAssistantAudioPlaying: (isPlaying: boolean) => void;
}

export type TurnEventType = "turn_started" | "turn_completed" | "turn_failed" | "turn_canceled";

export type VoicePhase = "disabled" | "starting" | "listening" | "waiting" | "playing" | "stopping";

export interface VoiceRuntimeSnapshot {
  phase: VoicePhase;
  /** The host listens to the person for the agent. */
  isVoiceMode: boolean;
  /** Something is being switched on or off: the buttons are disabled. */
  isVoiceSwitching: boolean;
  isMuted: boolean;
  activeServerId: string | null;
  activeAgentId: string | null;
}

export const disabledVoice: VoiceRuntimeSnapshot = {
  phase: "disabled",
  isVoiceMode: false,
  isVoiceSwitching: false,
  isMuted: false,
  activeServerId: null,
  activeAgentId: null,
};

interface Session {
  adapter: VoiceSessionAdapter;
  isConnected: boolean;
  /** How often the line was lost. With it the host forgets whom it listens to. */
  losses: number;
}

export interface VoiceRuntimeOptions {
  engine: Pick<
    VoiceAudioEngine,
    "startCapture" | "stopCapture" | "play" | "stop" | "clearQueue" | "isMuted" | "toggleMute" | "destroy"
  >;
  getServerInfo: (serverId: string) => ServerInfo | null;
  activateKeepAwake: (tag: string) => Promise<void>;
  deactivateKeepAwake: (tag: string) => Promise<void>;
  /** For what ends a conversation that nobody has just pressed a button for. */
  showError: (text: string) => void;
}

const MICROPHONE_FORMAT = "audio/pcm;rate=16000;bits=16";
const KEEP_AWAKE_TAG = "ruvak:voice";

/**
 * The spoken conversation, of which there is one at a time in the whole app: with one agent of one host. Starts and stops
 * overtake each other, and an overtaken one only takes back what it did itself. The microphone is open only between
 * "starting" and "stopping".
 */
export class VoiceRuntime {
  readonly state = createStore<VoiceRuntimeSnapshot>()(() => disabledVoice);
  readonly meter = new MicrophoneMeter();
  readonly #options: VoiceRuntimeOptions;
  readonly #sessions = new Map<string, Session>();
  readonly #attempts = new AttemptGuard();
  readonly #playback: AssistantPlayback;
  readonly #cue: ThinkingCue;
  /** The host takes what the microphone gives. */
  #isTransportReady = false;
  /** The agent works on what was said last. */
  #isTurnInProgress = false;
  /** What the host has said last of the person. */
  #isHeard = false;

  constructor(options: VoiceRuntimeOptions) {
    const { engine } = options;
    this.#options = options;
    this.#cue = new ThinkingCue((tone) => engine.play(tone));
    this.#playback = new AssistantPlayback({
      shouldPlay: () => this.#shouldPlayVoiceAudio(),
      play: (sound) => engine.play(sound),
      onStarted: () => this.#onAssistantAudioStarted(),
      onFinished: () => this.#onAssistantAudioFinished(),
      onPlayed: (chunkId) =>
        this.#activeSession()
          ?.adapter.audioPlayed(chunkId)
          .catch((error: unknown) => console.warn("[VoiceRuntime] Failed to confirm audio playback:", error)),
    });
  }

  /** Gives back what removes the host again; that ends its conversation. */
  registerSession(adapter: VoiceSessionAdapter): () => void {
    const { serverId } = adapter;
    const leave = () => {
      if (this.#sessions.get(serverId)?.adapter !== adapter) return;
      const isActive = this.state.getState().activeServerId === serverId;
      if (isActive) void this.#stopHere();
      this.#sessions.delete(serverId);
    };
    // Another client of the same host knows nothing of the conversation.
    if (this.#sessions.has(serverId) && this.state.getState().activeServerId === serverId) void this.#stopHere();
    this.#sessions.set(serverId, { adapter, isConnected: true, losses: 0 });
    return leave;
  }

  updateSessionConnection(serverId: string, isConnected: boolean): void {
    const session = this.#sessions.get(serverId);
    if (!session || session.isConnected === isConnected) return;
    session.isConnected = isConnected;
    if (!isConnected) session.losses += 1;
    if (session !== this.#activeSession()) return;
    this.#isTransportReady = false;
    if (isConnected) void this.#resync(session);
    else this.#playback.cutOff();
  }

  /** Resolves when the agent can be spoken to, or when another start or stop came first. Fails with words for the person. */
  async startVoice(serverId: string, agentId: string): Promise<void> {
    const { engine, getServerInfo, activateKeepAwake } = this.#options;
    const session = this.#sessions.get(serverId);
    if (!session) throw new Error(`Voice runtime is not ready for host ${serverId}`);
    if (!session.isConnected) throw new Error(`Host ${serverId} is not connected`);
    const unavailable = resolveVoiceUnavailableMessage({ serverInfo: getServerInfo(serverId), mode: "voice" });
    if (unavailable) throw new Error(unavailable);

    const { adapter, losses } = session;
    const before = this.state.getState();
    const previous = before.isVoiceMode && !this.isVoiceModeForAgent(serverId, agentId) ? this.#activeSession() : null;
    const attempt = this.#attempts.next();
    this.#isTransportReady = false;
    this.#patch({ isVoiceSwitching: true, phase: "starting", activeServerId: serverId, activeAgentId: agentId });
    let isEnabled = false;
    try {
      if (previous) {
        this.#silence(previous);
        // A host that is away ends voice mode by itself.
        if (previous.isConnected) await previous.adapter.setVoiceMode(false);
        this.#attempts.assertCurrent(attempt);
      }
      await activateKeepAwake(KEEP_AWAKE_TAG).catch((error: unknown) =>
        console.warn("[VoiceRuntime] Failed to activate keep-awake:", error),
      );
      this.#attempts.assertCurrent(attempt);
      await adapter.setVoiceMode(true, agentId);
      isEnabled = true;
      this.#attempts.assertCurrent(attempt);
      await engine.startCapture();
      this.#attempts.assertCurrent(attempt);
    } catch (error) {
      if (!this.#attempts.isCurrent(attempt)) return this.#undoOvertakenStart(adapter, isEnabled);
      if (isEnabled) adapter.setVoiceMode(false).catch(() => {});
      await this.#stopHere();
      throw error;
    }
    this.#isTurnInProgress = false;
    this.#isHeard = false;
    this.meter.reset();
    this.#patch({ isVoiceMode: true, isVoiceSwitching: false, phase: "listening", isMuted: engine.isMuted() });
    if (session.losses === losses) this.#isTransportReady = true;
    else void this.#resync(session);
  }

  /** Resolves when it is off. Fails when the host or the microphone did not play along; it is off all the same. */
  async stopVoice(): Promise<void> {
    const session = this.#activeSession();
    const attempt = this.#attempts.next();
    this.#patch({ isVoiceSwitching: true, phase: "stopping" });
    this.#silence(session);
    const outcomes = await Promise.allSettled([
      // A host that is away ends voice mode by itself.
      session?.isConnected && session.adapter.setVoiceMode(false),
      // The microphone does not wait for the host's answer.
      this.#options.engine.stopCapture(),
    ]);
    await this.#finishStop(attempt);
    const failure = outcomes.find(({ status }) => status === "rejected");
    if (failure?.status === "rejected") throw failure.reason;
  }

  async destroy(): Promise<void> {
    await this.stopVoice().catch(() => {});
    await this.#options.engine.destroy();
    this.#sessions.clear();
  }

  toggleMute(): void {
    const isMuted = this.#options.engine.toggleMute();
    if (isMuted) this.meter.reset();
    this.#patch({ isMuted });
    this.#updateCue();
  }

  isVoiceModeForAgent(serverId: string, agentId: string): boolean {
    const { isVoiceMode, activeServerId, activeAgentId } = this.state.getState();
    return isVoiceMode && activeServerId === serverId && activeAgentId === agentId;
  }

  handleCapturePcm(pcm: Uint8Array): void {
    const { isVoiceMode, isMuted } = this.state.getState();
    if (!isVoiceMode || isMuted || !this.#isTransportReady || pcm.length === 0) return;
    this.#activeSession()
      ?.adapter.sendVoiceAudioChunk(fromByteArray(pcm), MICROPHONE_FORMAT)
      .catch((error: unknown) => console.error("[VoiceRuntime] Failed to send audio chunk:", error));
  }

  handleCaptureVolume(level: number): void {
    const { isVoiceMode, isMuted } = this.state.getState();
    this.meter.takeLevel(isMuted ? 0 : level);
    this.meter.setSpeaking(isVoiceMode && !isMuted && this.#isHeard);
    this.#updateCue();
  }

  handleAudioOutput(serverId: string, chunk: PayloadOf<"audio_output">): void {
    if (this.#isActive(serverId)) this.#playback.take(chunk);
  }

  onServerSpeechStateChanged(serverId: string, isSpeaking: boolean): void {
    if (!this.#isActive(serverId)) return;
    this.#isHeard = isSpeaking;
    // The agent falls silent when the person begins to speak.
    if (isSpeaking) this.#silence(this.#activeSession());
    this.meter.setSpeaking(isSpeaking && !this.state.getState().isMuted);
    this.#updateCue();
  }

  onTranscriptionResult(serverId: string, text: string): void {
    if (!this.#isActive(serverId)) return;
    this.#isTurnInProgress = text.trim() !== "";
    this.#settle();
  }

  onTurnEvent(serverId: string, agentId: string, type: TurnEventType): void {
    if (!this.isVoiceModeForAgent(serverId, agentId)) return;
    this.#isTurnInProgress = type === "turn_started";
    // While the answer is heard, its end decides what comes next.
    if (this.state.getState().phase !== "playing") this.#settle();
  }

  #onAssistantAudioStarted(): void {
    this.#stopCue();
    this.#activeSession()?.adapter.setAssistantAudioPlaying(true);
    this.#patch({ phase: "playing" });
  }

  #onAssistantAudioFinished(): void {
    this.#activeSession()?.adapter.setAssistantAudioPlaying(false);
    this.#settle();
  }

  /** It is the agent's turn to speak, or the person's. */
  #settle(): void {
    const { phase } = this.state.getState();
    if (phase === "starting" || phase === "stopping") return;
    this.#patch({ phase: this.#isTurnInProgress ? "waiting" : "listening" });
    this.#updateCue();
  }

  #updateCue(): void {
    const { isVoiceMode, phase } = this.state.getState();
    if (isVoiceMode && phase === "waiting" && !this.meter.state.getState().isSpeaking) this.#cue.start();
    else this.#stopCue();
  }

  #stopCue(): void {
    if (!this.#cue.isOn) return;
    this.#cue.stop();
    this.#options.engine.stop();
    this.#options.engine.clearQueue();
  }

  #silence(session: Session | null): void {
    const { engine } = this.#options;
    this.#cue.stop();
    this.#playback.reset();
    engine.stop();
    engine.clearQueue();
    session?.adapter.setAssistantAudioPlaying(false);
  }

  /** The host listens again after the line was lost. */
  async #resync(session: Session): Promise<void> {
    const { isVoiceMode, activeAgentId, phase } = this.state.getState();
    if (!isVoiceMode || !activeAgentId || !session.isConnected || phase === "starting" || phase === "stopping") return;
    const attempt = this.#attempts.next();
    this.#patch({ isVoiceSwitching: true });
    // The agent's turn and the person's words may have ended while the line was lost. Nothing would report that any
    // more, and the sound that means "waiting" would go on for good.
    this.#isTurnInProgress = false;
    this.#isHeard = false;
    if (phase !== "playing") this.#settle();
    try {
      await session.adapter.setVoiceMode(true, activeAgentId);
      if (this.#attempts.isCurrent(attempt)) this.#isTransportReady = session.isConnected;
    } catch (error) {
      console.warn("[VoiceRuntime] The host does not listen after the connection was lost:", error);
      // If the line is gone again, the next connection decides. Otherwise the person would talk to nobody.
      if (this.#attempts.isCurrent(attempt) && session.isConnected) {
        this.#options.showError(toErrorMessage(error));
        return this.#stopHere();
      }
    }
    if (this.#attempts.isCurrent(attempt)) this.#patch({ isVoiceSwitching: false });
  }

  /** Ends it on this side alone. No host is told. */
  async #stopHere(): Promise<void> {
    const attempt = this.#attempts.next();
    this.#silence(this.#activeSession());
    await this.#options.engine.stopCapture().catch(() => {});
    await this.#finishStop(attempt);
  }

  async #finishStop(attempt: object): Promise<void> {
    if (!this.#attempts.isCurrent(attempt)) return;
    await this.#options.deactivateKeepAwake(KEEP_AWAKE_TAG).catch(() => {});
    if (!this.#attempts.isCurrent(attempt)) return;
    this.#isTransportReady = false;
    this.#isTurnInProgress = false;
    this.#isHeard = false;
    this.meter.reset();
    this.state.setState(disabledVoice);
  }

  async #undoOvertakenStart(adapter: VoiceSessionAdapter, isEnabled: boolean): Promise<void> {
    const { phase, activeServerId } = this.state.getState();
    // A newer start with the same host has told it what holds now.
    if (isEnabled && activeServerId !== adapter.serverId) adapter.setVoiceMode(false).catch(() => {});
    if (phase !== "disabled" && phase !== "stopping") return;
    const { engine, deactivateKeepAwake } = this.#options;
    await Promise.allSettled([engine.stopCapture(), deactivateKeepAwake(KEEP_AWAKE_TAG)]);
  }

  #activeSession(): Session | null {
    const { activeServerId } = this.state.getState();
    return (activeServerId !== null && this.#sessions.get(activeServerId)) || null;
  }

  #isActive(serverId: string): boolean {
    const { isVoiceMode, activeServerId } = this.state.getState();
    return isVoiceMode && activeServerId === serverId;
  }

  #shouldPlayVoiceAudio(): boolean {
    const { isVoiceMode, phase } = this.state.getState();
    return isVoiceMode && phase !== "stopping";
  }

  #patch(change: Partial<VoiceRuntimeSnapshot>): void {
    this.state.setState((state) => replaceFields(state, change));
  }
}
