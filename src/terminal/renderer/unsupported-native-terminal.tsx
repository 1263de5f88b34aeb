/*
 * Shows a translated notice in place of a terminal's output, and passes the stream key and the
 * readiness callback on to it without using either itself.
 */
import { useTranslation } from "react-i18next";
import { TerminalNotice } from "./terminal-notice";
import type { TerminalRendererProps } from "./terminal-renderer";

export function UnsupportedNativeTerminal({
  streamKey,
  onRendererReadyChange,
}: Pick<TerminalRendererProps, "streamKey" | "onRendererReadyChange">) {
  const { t } = useTranslation();
  return (
    <TerminalNotice
      streamKey={streamKey}
      onRendererReadyChange={onRendererReadyChange}
      text={t("workspace.terminal.updateHost")}
    />
  );
}
