import { createContext, use, useEffect, useLayoutEffect, useState } from "react";
import type { GrowingText } from "./growing-text";
import {
  beginTextReveal,
  completeTextReveal,
  isTextRevealPacingSupported,
  retargetTextReveal,
  visibleRevealedText,
  type TextPhase,
} from "./text-reveal";
import { TextRevealer } from "./text-revealer";
import type { TextTail } from "./text-tail";

/** Whether the reader's eyes are here, so that texts run smoothly. It may change at any time, and draws nothing. */
export const IsReaderHereContext = createContext<() => boolean>(() => true);

/**
 * What to show now of a text that arrives in uneven chunks. What is there at first shows at once; what comes while it
 * streams is uncovered in the next steps. A growing text draws with each step, and not with each chunk; where a tail can
 * show a step, nothing else is drawn.
 */
export function useRevealedText(text: string | GrowingText, phase: TextPhase, tail?: TextTail): string {
  const isPaced = phase === "streaming" && isTextRevealPacingSupported();
  const [known, setState] = useState(() => beginTextReveal(typeof text === "string" ? text : text.read()));
  const retargeted = typeof text === "string" ? retargetTextReveal(known, text) : known;
  const state = isPaced ? retargeted : completeTextReveal(retargeted);
  if (state !== known) setState(state);
  const visible = visibleRevealedText(state, { streaming: isPaced });

  const isReaderHere = use(IsReaderHereContext);
  const [revealer] = useState(
    () =>
      new TextRevealer({
        isReaderHere,
        onStep(next, isStreaming) {
          if (!tail?.show(visibleRevealedText(next, { streaming: isStreaming }))) setState(next);
        },
      }),
  );
  const source = typeof text === "string" ? null : text;
  const isGrowing = source !== null;
  // Words that only the tail has shown may have gone with it: they have to be back before anyone misses them.
  useLayoutEffect(() => revealer.follow({ state, source, isPaced }), [revealer, state, source, isPaced]);
  useEffect(() => source?.subscribe(() => revealer.readOn()), [revealer, source]);
  useEffect(() => () => revealer.stop(), [revealer]);
  useEffect(() => {
    if (isGrowing) tail?.settle(visible);
  }, [tail, visible, isGrowing]);
  return visible;
}
