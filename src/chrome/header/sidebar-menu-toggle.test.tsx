/*
 * Clicks the toggle in its wide layout and reads the outcome from the panel store itself, which
 * isn't mocked. The button is found by its name, so each lookup also proves what the button says
 * of the list.
 */
import { act, fireEvent, render, screen } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import "@/ui/register-themes";
import "@/i18n/i18n";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import { WindowChromeProvider } from "@/ui/window-regions/window-chrome-provider";
import { SidebarMenuToggle } from "./sidebar-menu-toggle";

vi.mock("expo-router", () => ({ usePathname: () => "/h/s/workspace/w" }));
vi.mock("@/ui/use-compact-form-factor", () => ({ useIsCompactFormFactor: () => false }));

// The store is shared by the tests, so each one starts anew without focus mode and with the list
// open.
beforeEach(() => {
  getPanelStore().getState().exitFocusMode();
  getPanelStore().getState().openDesktopAgentList();
});

const show = () =>
  render(
    <WindowChromeProvider>
      <SidebarMenuToggle />
    </WindowChromeProvider>,
  );

test("the button shows the list and puts it away", () => {
  show();
  fireEvent.click(screen.getByRole("button", { name: "Close menu" }));
  expect(getPanelStore().getState().desktop.agentListOpen).toBe(false);
  fireEvent.click(screen.getByRole("button", { name: "Open menu" }));
  expect(getPanelStore().getState().desktop.agentListOpen).toBe(true);
});

test("where focus mode hides the list, the button ends focus mode", () => {
  show();
  // The store changes outside any event of the button, so `act` lets it render its new name before
  // the lookup.
  act(() => getPanelStore().getState().toggleFocusMode());
  fireEvent.click(screen.getByRole("button", { name: "Open menu" }));
  expect(getPanelStore().getState().desktop).toEqual({ agentListOpen: true, focusModeEnabled: false });
});
