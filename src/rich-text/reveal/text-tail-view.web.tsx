import { use, useLayoutEffect, useRef, useState } from "react";
import { TextTailContext } from "./text-tail";

/**
 * Stands at the end of the last leaf, which says `content`. React draws the first words that follow it and takes all of
 * them away again. Those in between are written on in the page itself: for each of them React would look through
 * everything that the leaf stands in. That also leaves alone what is selected.
 */
export function TextTailView({ content }: { content: string }) {
  const tail = use(TextTailContext);
  const box = useRef<HTMLSpanElement>(null);
  const [begun, setBegun] = useState({ content, text: "" });
  useLayoutEffect(
    () =>
      tail?.attach((text) => {
        const words = box.current?.firstChild as Text | null | undefined;
        if (!text || !words) setBegun({ content, text });
        else if (text.startsWith(words.data)) words.appendData(text.slice(words.length));
        else words.data = text;
      }),
    [tail, content],
  );
  return begun.content === content && begun.text !== "" && <span ref={box}>{begun.text}</span>;
}
