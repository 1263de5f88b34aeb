import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, render } from "@testing-library/react";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { expect, test, vi } from "vitest";
import "@/i18n/i18n";
import "@/ui/register-themes";
import { ToastProvider } from "@/ui/overlays/toast";
import type { TerminalRendererProps } from "../renderer/terminal-renderer";
import { TerminalPane } from "./terminal-pane";

const drawn: TerminalRendererProps[] = [];
vi.mock("../renderer/terminal-emulator", () => ({
  TerminalEmulator: (props: TerminalRendererProps) => void drawn.push(props),
}));
vi.mock("@/chrome/mobile-panels/mobile-panels-provider", () => ({ useBlockMobilePanelOpenGestures: () => {} }));

const doNothing = () => {};

test("a terminal is not drawn anew while only the pane around it changes", () => {
  const insets = { top: 0, right: 0, bottom: 0, left: 0 };
  render(
    <QueryClientProvider client={new QueryClient()}>
      <SafeAreaProvider initialMetrics={{ insets, frame: { x: 0, y: 0, width: 800, height: 600 } }}>
        <ToastProvider>
          <TerminalPane
            serverId="h"
            cwd="/w"
            terminalId="t"
            isWorkspaceFocused
            isPaneFocused
            onOpenFileExplorer={doNothing}
            onOpenWorkspaceFile={doNothing}
          />
        </ToastProvider>
      </SafeAreaProvider>
    </QueryClientProvider>,
  );
  const { streamKey, onSelectionChange, onRendererReadyChange } = drawn[0]!;
  act(() => onSelectionChange?.(true));
  act(() => onRendererReadyChange?.({ streamKey, isReady: true }));
  expect(drawn).toHaveLength(1);
});
