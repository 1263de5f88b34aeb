import { useEffect, useRef, useState } from "react";
import {
  advanceTextReveal,
  beginTextReveal,
  completeTextReveal,
  isTextRevealPacingSupported,
  isTextRevealSettled,
  nextTextRevealFrame,
  retargetTextReveal,
  visibleRevealedText,
  type TextPhase,
} from "./text-reveal";

/**
 * What to show now of a text that arrives in uneven chunks. What is there at first shows at once; what comes while it
 * streams is uncovered over the next frames.
 */
export function useRevealedText(text: string, phase: TextPhase): string {
  const isPaced = phase === "streaming" && isTextRevealPacingSupported();
  const [known, setState] = useState(() => beginTextReveal(text));
  const retargeted = retargetTextReveal(known, text);
  const state = isPaced ? retargeted : completeTextReveal(retargeted);
  if (state !== known) setState(state);

  // Outlives a burst of steps: after a long enough pause the next chunk shows in one step.
  const lastStepAt = useRef<number | null>(null);
  const isRevealing = !isTextRevealSettled(state);
  useEffect(() => {
    if (!isPaced) lastStepAt.current = null;
    if (!isRevealing) return;
    const onFrame = (now: number) => {
      frame = requestAnimationFrame(onFrame);
      const next = nextTextRevealFrame(lastStepAt.current, now);
      if (!next) return;
      lastStepAt.current = next.frameAtMs;
      setState((before) => advanceTextReveal(before, next.elapsedMs));
    };
    let frame = requestAnimationFrame(onFrame);
    return () => cancelAnimationFrame(frame);
  }, [isPaced, isRevealing]);

  return visibleRevealedText(state, { streaming: isPaced });
}
