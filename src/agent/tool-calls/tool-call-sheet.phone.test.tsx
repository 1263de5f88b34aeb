/*
 * Draws an expanded group of tool calls on a phone, presses the row of the call in it and waits
 * for that call's details. The row can only open them if the operations of the sheet's provider
 * are carried over into the group's sheet. The providers that the sheets and their gestures need
 * are set up around the group.
 */
import { BottomSheetModalProvider } from "@gorhom/bottom-sheet";
import { fireEvent, render, screen } from "@testing-library/react";
import { GestureHandlerRootView } from "react-native-gesture-handler";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { expect, test, vi } from "vitest";
import "@/i18n/i18n";
import "@/ui/register-themes";
import type { ToolCallItem } from "@/session/timeline/stream-item";
import { OverviewToolCallGroupView } from "./overview-tool-call-group-view";
import { ToolCall } from "./tool-call";
import { buildOverviewGroup } from "./tool-call-groups";
import { ToolCallSheetProvider } from "./tool-call-sheet";

// Markdown needs the phone's own modules.
vi.mock("../messages/plan-card", () => ({}));

/**
 * Given from the start, because SafeAreaProvider draws no children until it knows the insets.
 */
const metrics = { frame: { x: 0, y: 0, width: 390, height: 780 }, insets: { top: 0, left: 0, right: 0, bottom: 34 } };
const detail = { type: "shell", command: "ls", output: "a.txt" } as const;
const call: ToolCallItem = {
  kind: "tool_call",
  id: "1",
  timestamp: new Date(0),
  payload: { source: "agent", data: { provider: "p", callId: "1", name: "x", status: "running", error: null, detail } },
};

test("a row in a group's sheet opens the call's own sheet, though a phone draws both outside of the tree", async () => {
  const group = buildOverviewGroup({ id: "1", calls: [call], latest: call, isSealed: false });
  render(
    <SafeAreaProvider initialMetrics={metrics}>
      <GestureHandlerRootView>
        <BottomSheetModalProvider>
          <ToolCallSheetProvider>
            <OverviewToolCallGroupView group={group} expanded onExpandedChange={() => {}}>
              <ToolCall toolName="x" status="running" detail={detail} />
            </OverviewToolCallGroupView>
          </ToolCallSheetProvider>
        </BottomSheetModalProvider>
      </GestureHandlerRootView>
    </SafeAreaProvider>,
  );
  // The output a.txt stands only in the details, not in the row, so finding it shows that the
  // call's sheet is open. The code of that sheet is loaded on demand, hence the waiting.
  fireEvent.click(await screen.findByText("Shell"));
  expect(await screen.findByText("a.txt")).toBeTruthy();
});
