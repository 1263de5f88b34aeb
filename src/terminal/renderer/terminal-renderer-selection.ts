export type TerminalRendererSelection = "webview" | "update-host" | "grid";

/** What draws terminals on a phone. The grid needs to hear of input modes again when it comes to a terminal late. */
export function resolveTerminalRendererSelection({
  useLegacyTerminalRenderer,
  supportsTerminalInputModeReplay,
}: {
  useLegacyTerminalRenderer: boolean;
  supportsTerminalInputModeReplay: boolean;
}): TerminalRendererSelection {
  if (useLegacyTerminalRenderer) return "webview";
  return supportsTerminalInputModeReplay ? "grid" : "update-host";
}
