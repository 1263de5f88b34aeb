import { createStore } from "zustand/vanilla";
import { toErrorMessage } from "@/base/error-message";
import { AttemptGuard, isAttemptCancelled } from "@/base/attempt-guard";
import type { DaemonClient } from "@/client/daemon-client";
import { i18n } from "@/i18n/i18n";
import { generateMessageId } from "@/session/timeline/message-id";
import type { DictationAudioListener, DictationAudioSource } from "./dictation-audio-source";
import { DictationStreamSender, type DictationStreamClient } from "./dictation-stream-sender";

export const PCM_DICTATION_FORMAT = "audio/pcm;rate=16000;bits=16";
const DURATION_TICK_MS = 1000;

export type DictationClient = DictationStreamClient & Pick<DaemonClient, "subscribeConnectionStatus" | "on">;

/** "failed": there is no text, but the recording is kept and can be tried again. */
export type DictationStatus = "idle" | "recording" | "uploading" | "failed";

export interface DictationState {
  status: DictationStatus;
  /** Sound is being recorded. False while the microphone is still opening. */
  isRecording: boolean;
  /** The text is on its way. */
  isProcessing: boolean;
  /** What the host has understood so far. */
  partialTranscript: string;
  /** From 0 to 1. */
  volume: number;
  /** In seconds. */
  duration: number;
  error: string | null;
}

const idle: DictationState = {
  status: "idle",
  isRecording: false,
  isProcessing: false,
  partialTranscript: "",
  volume: 0,
  duration: 0,
  error: null,
};

export interface DictationOptions {
  createAudioSource: (listener: DictationAudioListener) => DictationAudioSource;
  /** Gets a text that is not blank, without white space around it. */
  onTranscript: (text: string, details: { requestId: string }) => void;
  onError: (error: Error) => void;
  canStart: () => boolean;
  canConfirm: () => boolean;
}

/**
 * One dictation at a time: the microphone, the way of its sound to the host, and the text that comes back. The microphone
 * is open only while `status` is "recording". Each operation takes the place of the one before: what an overtaken one
 * still brings, good or bad, changes nothing.
 */
export class Dictation {
  readonly state = createStore<DictationState>()(() => idle);
  readonly #options: DictationOptions;
  readonly #source: DictationAudioSource;
  readonly #sender = new DictationStreamSender({ client: null, format: PCM_DICTATION_FORMAT });
  readonly #attempts = new AttemptGuard();
  /** Whether what the microphone gives belongs to the recording. */
  #takesSound = false;
  #clock: ReturnType<typeof setInterval> | undefined;

  constructor(options: DictationOptions) {
    this.#options = options;
    this.#source = options.createAudioSource({
      onPcmSegment: (segment) => {
        if (this.#takesSound) this.#sender.enqueueSegment(segment);
      },
      onVolume: (volume) => {
        if (this.#takesSound) this.state.setState({ volume });
      },
      onInterruption: () => void this.interruptDictation(i18n.t("composer.voice.dictationInterrupted")),
    });
  }

  /** Uses this client from now on; a recording that is under way goes to it from its start. Gives back what ends it. */
  follow(client: DictationClient | null): () => void {
    this.#sender.setClient(client);
    if (!client) return () => {};
    const stops = [
      client.subscribeConnectionStatus(({ status }) => {
        if (status !== "connected" || !this.state.getState().isRecording) return;
        this.#sender
          .restartStream("reconnect")
          .catch((error: unknown) => this.#report(error, "Failed to restart dictation stream after reconnect"));
      }),
      client.on("dictation_stream_partial", ({ payload: { dictationId, text } }) => {
        if (dictationId === this.#sender.getDictationId()) this.state.setState({ partialTranscript: text });
      }),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }

  /** Begins to record, with or without a connection. A recording that has failed is forgotten. */
  async startDictation(): Promise<void> {
    const { status } = this.state.getState();
    if ((status !== "idle" && status !== "failed") || !this.#options.canStart()) return;
    const attempt = this.#attempts.next();
    this.#sender.clearAll();
    this.state.setState({ ...idle, status: "recording" });
    this.#takesSound = true;
    try {
      await this.#source.start();
      this.#attempts.assertCurrent(attempt);
      this.state.setState({ isRecording: true });
      this.#clock = setInterval(
        () => this.state.setState(({ duration }) => ({ duration: duration + 1 })),
        DURATION_TICK_MS,
      );
      await this.#sender.restartStream("start").catch((error: unknown) => {
        if (!this.#sender.hasAnotherWay()) throw error;
      });
    } catch (error) {
      if (!this.#attempts.isCurrent(attempt)) return;
      await this.#dropRecording().catch(() => {});
      if (!this.#attempts.isCurrent(attempt)) return;
      this.state.setState(idle);
      this.#report(error, "Failed to start dictation");
    }
  }

  /** Closes the microphone and gets the text. */
  async confirmDictation(): Promise<void> {
    const { isRecording, isProcessing } = this.state.getState();
    // A dictation that is being cancelled takes no sound any more, and can't be confirmed.
    if (!isRecording || isProcessing || !this.#takesSound || !this.#options.canConfirm()) return;
    const attempt = this.#attempts.next();
    clearInterval(this.#clock);
    this.state.setState({ error: null, isProcessing: true });
    try {
      await this.#source.stop();
      this.#attempts.assertCurrent(attempt);
      this.#takesSound = false;
      this.state.setState({ status: "uploading", isRecording: false });
      await this.#transcribe(attempt);
    } catch (error) {
      if (this.#attempts.isCurrent(attempt)) this.#fail(error);
    }
  }

  /** Ends whatever is under way. Nothing of it is kept. */
  async cancelDictation(): Promise<void> {
    const { status } = this.state.getState();
    if (status === "idle" || status === "failed") return;
    const attempt = this.#attempts.next();
    try {
      await this.#dropRecording();
    } catch (error) {
      this.#report(error, "Failed to cancel dictation");
    }
    if (this.#attempts.isCurrent(attempt)) this.state.setState(idle);
  }

  /** Sends a recording that has failed again, whole. */
  async retryFailedDictation(): Promise<void> {
    if (this.state.getState().status !== "failed") return;
    const attempt = this.#attempts.next();
    this.state.setState({ error: null, status: "uploading", isProcessing: true });
    this.#sender.resetStreamForReplay();
    try {
      await this.#transcribe(attempt);
    } catch (error) {
      if (this.#attempts.isCurrent(attempt)) this.#fail(error);
    }
  }

  discardFailedDictation(): void {
    if (this.state.getState().status !== "failed") return;
    this.#sender.clearAll();
    this.state.setState(idle);
  }

  /** Closes the microphone before its time, says why, and keeps what was said so far. */
  async interruptDictation(reason: string): Promise<void> {
    const { status, isProcessing } = this.state.getState();
    if (status !== "recording" || isProcessing || !this.#takesSound) return;
    const attempt = this.#attempts.next();
    clearInterval(this.#clock);
    await this.#source.stop().catch(() => {});
    if (!this.#attempts.isCurrent(attempt)) return;
    this.#takesSound = false;
    this.#cancelStream();
    this.#fail(new Error(reason));
  }

  /** Closes the microphone and forgets everything. It can be used again after another `follow`. */
  end(): void {
    this.#attempts.cancel();
    this.#takesSound = false;
    clearInterval(this.#clock);
    this.#source.stop().catch((error: unknown) => console.error("[useDictation] Failed to stop recording", error));
    this.#sender.dispose();
    this.#sender.clearAll();
    this.state.setState(idle);
  }

  async #transcribe(attempt: object): Promise<void> {
    const finalSeq = this.#sender.getFinalSeq();
    const { text } = finalSeq < 0 ? { text: "" } : await this.#sender.finish(finalSeq);
    this.#attempts.assertCurrent(attempt);
    const transcript = text.trim() || this.state.getState().partialTranscript.trim();
    this.#sender.clearAll();
    this.state.setState(idle);
    if (transcript) this.#options.onTranscript(transcript, { requestId: generateMessageId() });
  }

  #fail(error: unknown): void {
    const status = this.#sender.hasSegments() ? "failed" : "idle";
    this.state.setState({ status, isRecording: false, isProcessing: false, volume: 0 });
    this.#report(error, "Failed to complete dictation");
  }

  #report(value: unknown, context: string): void {
    if (isAttemptCancelled(value)) return;
    const error = toError(value);
    console.error(`[useDictation] ${context}`, error);
    this.state.setState({ error: toErrorMessage(error) });
    this.#options.onError(error);
  }

  /** What the microphone still gives goes nowhere: it would open another stream, for all of the recording. */
  async #dropRecording(): Promise<void> {
    this.#takesSound = false;
    clearInterval(this.#clock);
    this.#cancelStream();
    this.#sender.clearAll();
    await this.#source.stop();
  }

  #cancelStream(): void {
    try {
      this.#sender.cancel();
    } catch {
      // The line is gone, and the stream with it.
    }
  }
}

function toError(value: unknown): Error {
  if (value instanceof Error) return value;
  const isText = typeof value === "string" && value.trim() !== "";
  return new Error(isText ? value : i18n.t("common.errors.unexpectedDictationError"));
}
