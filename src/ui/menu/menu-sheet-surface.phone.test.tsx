/*
 * Renders a menu in sheet mode in a phone-sized window and walks from the root page to a sub-page
 * and back. The providers around the menu are those that the sheet, its gestures and the safe area
 * need.
 */
import { BottomSheetModalProvider } from "@gorhom/bottom-sheet";
import { fireEvent, render, screen } from "@testing-library/react";
import { GestureHandlerRootView } from "react-native-gesture-handler";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { expect, test, vi } from "vitest";
import "@/i18n/i18n";
import "../register-themes";
import { MenuItem } from "./menu-item";
import { MenuRoot } from "./menu-root";
import { MenuSubTrigger } from "./menu-sub-trigger";
import { MenuSurface } from "./menu-surface";

const metrics = { frame: { x: 0, y: 0, width: 390, height: 780 }, insets: { top: 0, left: 0, right: 0, bottom: 34 } };

// `open` is fixed and has no owner to answer requests, so choosing "Status" leaves the sheet up
// and the way back can still be tried.
test("a phone's sheet, drawn outside of the menu's tree, shows the menu's pages one at a time", async () => {
  const onSelect = vi.fn<() => void>();
  render(
    <SafeAreaProvider initialMetrics={metrics}>
      <GestureHandlerRootView>
        <BottomSheetModalProvider>
          <MenuRoot open compactMode="sheet">
            <MenuSurface
              sheetTitle="Display"
              pages={[{ id: "group", title: "Group by", content: <MenuItem onSelect={onSelect}>Status</MenuItem> }]}
            >
              <MenuSubTrigger id="group">Grouping</MenuSubTrigger>
            </MenuSurface>
          </MenuRoot>
        </BottomSheetModalProvider>
      </GestureHandlerRootView>
    </SafeAreaProvider>,
  );
  // The sheet's module is loaded lazily, so the first row has to be awaited; from then on it is
  // there at once.
  fireEvent.click(await screen.findByText("Grouping"));
  fireEvent.click(screen.getByText("Status"));
  expect(onSelect).toHaveBeenCalledOnce();
  // The sub-page replaces the root rows instead of standing beside them.
  expect(screen.queryByText("Grouping")).toBeNull();
  fireEvent.click(screen.getByTestId("menu-sheet-back"));
  expect(screen.getByText("Display")).toBeTruthy();
  expect(screen.getByText("Grouping")).toBeTruthy();
});
