import { useEffect, useImperativeHandle, useLayoutEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "@/ui/controls/button";
import { offerNewerPage } from "@/ui/offer-newer-page";
import { useOpenExternalUrl } from "@/ui/overlays/use-open-external-url";
import { useStableEvent } from "@/ui/use-stable-event";
import { WebTerminalRenderer } from "../web/web-terminal-renderer";
import { TerminalNotice } from "./terminal-notice";
import type { TerminalRendererProps } from "./terminal-renderer";

/** Draws a terminal right in the page. The emulator comes with the first one. */
export function TerminalEmulator({ ref, ...props }: TerminalRendererProps) {
  const { streamKey, testId = "terminal-surface", xtermTheme, onRendererReadyChange } = props;
  const { t } = useTranslation();
  const box = useRef<HTMLDivElement>(null);
  const openUrl = useStableEvent(useOpenExternalUrl());
  const [renderer] = useState(() => new WebTerminalRenderer(props, openUrl));
  const [hasFailed, setFailed] = useState(false);
  useImperativeHandle(ref, () => renderer, [renderer]);
  useLayoutEffect(() => renderer.update(props));
  useEffect(
    () => (hasFailed ? undefined : renderer.open(box.current!, streamKey, () => setFailed(true))),
    [renderer, streamKey, hasFailed],
  );
  return (
    <div
      data-testid={testId}
      style={{ display: "flex", flex: 1, minWidth: 0, minHeight: 0, background: xtermTheme.background }}
    >
      {hasFailed ? (
        <TerminalNotice
          streamKey={streamKey}
          onRendererReadyChange={onRendererReadyChange}
          text={t("workspace.terminal.loadFailed")}
        >
          <Button variant="outline" onPress={() => void offerNewerPage().then(() => setFailed(false))}>
            {t("common.actions.retry")}
          </Button>
        </TerminalNotice>
      ) : (
        <div ref={box} style={{ flex: 1, minWidth: 0 }} />
      )}
    </div>
  );
}
