import { startTransition, useEffect, useState, type ComponentType } from "react";
import { lateComponent } from "./late-component";

const RETRY_MS = 3000;

/** A part of the app that the first screen does without. Until its code is there, it draws nothing. */
export function latePart<Props extends object>(load: () => Promise<ComponentType<Props>>) {
  const code = lateComponent(load);
  // Within a component the compiler would move it to the top of the file, where there is no code.
  const getLoaded = () => code.current;
  function Part(props: Props) {
    const [Content, setContent] = useState(getLoaded);
    useEffect(() => {
      if (Content) return;
      let retry: ReturnType<typeof setTimeout> | undefined;
      let isWanted = true;
      function draw(): void {
        code.fetch().then(
          (content) => isWanted && startTransition(() => setContent(() => content)),
          (error: unknown) => {
            console.error("[LatePart] A part of the app could not be fetched", error);
            if (isWanted) retry = setTimeout(draw, RETRY_MS);
          },
        );
      }
      draw();
      return () => {
        isWanted = false;
        clearTimeout(retry);
      };
    }, [Content]);
    return Content ? <Content {...props} /> : null;
  }
  return { Part, fetch: code.fetch };
}
