/*
 * Follows the current audio engine in its port and plays a test tone on it, keeping progress and
 * the last error as state.
 */
import { useState, useSyncExternalStore } from "react";
import { toErrorMessage } from "@/base/error-message";
import { hostPorts } from "@/host-runtime/session/host-ports";
import { createThinkingTone } from "@/host-runtime/voice/thinking-tone";

const port = hostPorts.audioEngine;
/**
 * Defined outside the hook because React subscribes anew whenever it is given a different
 * function.
 */
const subscribe = (listener: () => void) => port.subscribe(listener);
const getEngine = () => port.current;

/** Plays a short sound the way agents are heard, so that a person knows whether they would hear them. */
export function usePlaybackTest() {
  const engine = useSyncExternalStore(subscribe, getEngine);
  const [isPlaying, setPlaying] = useState(false);
  const [failure, setFailure] = useState<string | null>(null);

  async function play() {
    if (!engine || isPlaying) return;
    setPlaying(true);
    setFailure(null);
    try {
      // Inside the try, so a failing stop is reported too.
      engine.stop();
      await engine.play(createThinkingTone());
    } catch (error) {
      console.error("[Settings] Playback test failed", error);
      setFailure(toErrorMessage(error));
    }
    // Reached after success and failure alike, since the catch doesn't rethrow.
    setPlaying(false);
  }

  return { canPlay: engine !== null, isPlaying, failure, play };
}
