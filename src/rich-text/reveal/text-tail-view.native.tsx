import { use, useLayoutEffect, useState } from "react";
import { TextTailContext } from "./text-tail";

/** Stands at the end of the last leaf, which says `content`. */
export function TextTailView({ content }: { content: string }) {
  const tail = use(TextTailContext);
  const [shown, setShown] = useState({ content, text: "" });
  useLayoutEffect(() => tail?.attach((text) => setShown({ content, text })), [tail, content]);
  return shown.content === content ? shown.text : "";
}
