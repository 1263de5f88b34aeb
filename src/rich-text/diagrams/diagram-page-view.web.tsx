import { useEffect, useEffectEvent, useImperativeHandle, useRef } from "react";
import type { DiagramPageProps } from "./diagram-page";

// Where the page's scheme is another than the frame's, browsers paint a background.
const style = { width: "100%", height: "100%", border: 0, colorScheme: "light" };

/** The page in a frame that may run its scripts and is a stranger to this page. */
export function DiagramPageView({ ref, html, onMessage }: DiagramPageProps) {
  const frame = useRef<HTMLIFrameElement>(null);
  useImperativeHandle(ref, () => (message) => frame.current?.contentWindow?.postMessage(message, "*"), []);

  const receive = useEffectEvent(({ source, data }: MessageEvent<unknown>) => {
    if (source === frame.current?.contentWindow && typeof data === "string") onMessage(data);
  });
  useEffect(() => {
    const listen = (event: MessageEvent) => receive(event);
    window.addEventListener("message", listen);
    return () => window.removeEventListener("message", listen);
  }, []);

  return <iframe ref={frame} title="" aria-hidden tabIndex={-1} sandbox="allow-scripts" srcDoc={html} style={style} />;
}
