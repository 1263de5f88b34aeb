import { act, render } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { FakeApp } from "../../../tests/fakes/app";
import type { TerminalRendererProps } from "../renderer/terminal-renderer";
import { TerminalPane } from "./terminal-pane";

const drawn: TerminalRendererProps[] = [];
vi.mock("../renderer/terminal-emulator", () => ({
  TerminalEmulator: (props: TerminalRendererProps) => void drawn.push(props),
}));
vi.mock("@/chrome/mobile-panels/mobile-panels-provider", () => ({ useBlockMobilePanelOpenGestures: () => {} }));

const doNothing = () => {};

test("a terminal is not drawn anew while only the pane around it changes", () => {
  render(
    <FakeApp>
      <TerminalPane
        serverId="h"
        cwd="/w"
        terminalId="t"
        isWorkspaceFocused
        isPaneFocused
        takesKeyboard
        isInExplorer={false}
        onOpenFileExplorer={doNothing}
        onOpenWorkspaceFile={doNothing}
      />
    </FakeApp>,
  );
  const { streamKey, onSelectionChange, onRendererReadyChange } = drawn[0]!;
  act(() => onSelectionChange?.(true));
  act(() => onRendererReadyChange?.({ streamKey, isReady: true }));
  expect(drawn).toHaveLength(1);
});
