/*
 * Shows the dictation overlay, the small dictation controls and the voice overlay in fixed states.
 * The dictation components take a store and not a plain object, so each sample is wrapped in one
 * whose state never changes. The same stores feed the large overlays and the small controls, which
 * makes the two easy to compare.
 */
import { createStore } from "zustand/vanilla";
import type { DictationState } from "@/composer/dictation/dictation";
import { DictationControls } from "@/composer/dictation/dictation-controls";
import { DictationOverlay } from "@/composer/dictation/dictation-overlay";
import { RealtimeVoiceOverlay } from "@/composer/voice/realtime-voice-overlay";
import { Exhibit, Row } from "./_layout";

/**
 * The base from which the other samples are spread, so a change here reaches all of them.
 */
const recording: DictationState = {
  status: "recording",
  isRecording: true,
  isProcessing: false,
  partialTranscript: "",
  volume: 0.6,
  duration: 65,
  error: null,
};
/**
 * Keeps the null error of the base, which gives a failure without any explanation; a later sample
 * adds one.
 */
const failed: DictationState = { ...recording, status: "failed", isRecording: false };

/**
 * Kept out of the map because it appears beside the small field only, not as an overlay. `as
 * const` stops "idle" from widening to `string`.
 */
const idle = createStore(() => ({ ...recording, status: "idle" as const, isRecording: false }));
/**
 * A Map keeps its order of insertion, and its keys are the exhibits' titles. The initializers
 * ignore the setter they are offered.
 */
const dictations = new Map([
  ["Recording", createStore(() => recording)],
  ["On its way", createStore(() => ({ ...recording, isProcessing: true, volume: 0 }))],
  ["Failed", createStore(() => failed)],
  [
    "Failed, with the host's words",
    createStore(() => ({ ...failed, error: "The host's program for speech failed: the model is missing." })),
  ],
]);

/**
 * One shared handler for every button, so pressing them leaves the states as they are.
 */
const nothing = () => {};

export default function Speech() {
  return (
    <>
      {[...dictations].map(([title, state]) => (
        <Exhibit key={title} title={title}>
          <DictationOverlay
            state={state}
            onCancel={nothing}
            onAccept={nothing}
            onAcceptAndSend={nothing}
            onRetry={nothing}
          />
        </Exhibit>
      ))}
      <Exhibit title="Beside a small field">
        {[idle, ...dictations.values()].map((state, index) => (
          <Row key={index}>
            <DictationControls
              state={state}
              onStart={nothing}
              onCancel={nothing}
              onAccept={nothing}
              onAcceptAndSend={nothing}
              onRetry={nothing}
            />
          </Row>
        ))}
      </Exhibit>
      <Exhibit title="Talking with an agent">
        <RealtimeVoiceOverlay
          phase="waiting"
          isMuted={false}
          isSwitching={false}
          onToggleMute={nothing}
          onStop={nothing}
        />
        <RealtimeVoiceOverlay phase="listening" isMuted isSwitching={false} onToggleMute={nothing} onStop={nothing} />
        <RealtimeVoiceOverlay phase="starting" isMuted={false} isSwitching onToggleMute={nothing} onStop={nothing} />
      </Exhibit>
    </>
  );
}
