import { useEffect, useImperativeHandle, useLayoutEffect, useRef, useState } from "react";
import { useOpenExternalUrl } from "@/ui/overlays/use-open-external-url";
import { useStableEvent } from "@/ui/use-stable-event";
import { WebTerminalRenderer } from "../web/web-terminal-renderer";
import type { TerminalRendererProps } from "./terminal-renderer";

/** Draws a terminal right in the page. The emulator comes with the first one. */
export function TerminalEmulator({ ref, ...props }: TerminalRendererProps) {
  const { streamKey, testId = "terminal-surface", xtermTheme } = props;
  const box = useRef<HTMLDivElement>(null);
  const openUrl = useStableEvent(useOpenExternalUrl());
  const [renderer] = useState(() => new WebTerminalRenderer(props, openUrl));
  useImperativeHandle(ref, () => renderer, [renderer]);
  useLayoutEffect(() => renderer.update(props));
  useEffect(() => renderer.open(box.current!, streamKey), [renderer, streamKey]);
  return (
    <div
      data-testid={testId}
      style={{ display: "flex", flex: 1, minWidth: 0, minHeight: 0, background: xtermTheme.background }}
    >
      <div ref={box} style={{ flex: 1, minWidth: 0 }} />
    </div>
  );
}
