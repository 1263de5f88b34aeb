/*
 * Sends clicks to PushNotificationRouter by its two ways, the window event of a web notification
 * and the event of a desktop shell, and checks where they lead. The routers are mocked, while the
 * panel store is the real one, to show that the mobile list gives way to the agent.
 */
import { render } from "@testing-library/react";
import { Dimensions } from "react-native";
import { expect, test, vi } from "vitest";
import { WEB_NOTIFICATION_CLICK_EVENT } from "@/device/os-notification";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import { PushNotificationRouter } from "./push-notification-router";

const { navigate, navigateToAgent, navigateToTerminal } = vi.hoisted(() => ({
  navigate: vi.fn<(route: string) => void>(),
  navigateToAgent: vi.fn<(place: object) => void>(),
  navigateToTerminal: vi.fn<(place: object) => void>(),
}));
vi.mock("expo-router", () => ({ router: { navigate } }));
vi.mock("@/replica/opening-workspaces/go-to-agent", () => ({ navigateToAgent }));
vi.mock("@/replica/opening-workspaces/go-to-workspace", () => ({ navigateToTerminal }));

const target = { serverId: "s", workspaceId: "w", agentId: "a" };

/**
 * Replaced by the router's own listener once it subscribes, so calling it plays a click reported
 * by the shell.
 */
let click = (_event: unknown) => {};

test("a click on a notification leads to what it is about, without loading the page anew", async () => {
  const stop = vi.fn<() => void>();
  const on = (_name: string, listener: typeof click) => {
    click = listener;
    return Promise.resolve(stop);
  };
  vi.stubGlobal("desktop", { platform: "linux", events: { on } });
  // A narrow window, in which the agent list covers the screen.
  vi.spyOn(Dimensions, "get").mockReturnValue({ width: 390, height: 700, scale: 1, fontScale: 1 });
  const panels = getPanelStore();
  panels.getState().showMobileAgentList();
  const { unmount } = render(<PushNotificationRouter />);
  const event = new CustomEvent(WEB_NOTIFICATION_CLICK_EVENT, { cancelable: true, detail: { data: target } });
  window.dispatchEvent(event);
  // Cancelling the event is how the page says that it has dealt with the click itself.
  expect(event.defaultPrevented).toBe(true);
  await vi.waitFor(() => expect(navigateToAgent.mock.calls).toEqual([[{ ...target, pin: true }]]));
  // The list would lie over it.
  expect(panels.getState().mobilePanel.target).toBe("agent");

  const terminal = { serverId: "s", workspaceId: "w", terminalId: "t" };
  // Two equal clicks lead on twice: these carry no identifier by which the second could be taken
  // for a repeat.
  for (const data of [terminal, terminal]) click({ payload: { data } });
  await vi.waitFor(() => expect(navigateToTerminal.mock.calls).toEqual([[terminal], [terminal]]));

  click({ payload: { data: { serverId: "s" } } });
  click({ payload: "odd" });
  // The less is known, the more general the page: a server id alone leads to that host, and an
  // unreadable payload to the start.
  expect(navigate.mock.calls).toEqual([["/h/s"], ["/"]]);

  // The shell answers a subscription late, here after the unmount.
  unmount();
  await vi.waitFor(() => expect(stop).toHaveBeenCalledOnce());
  window.dispatchEvent(new CustomEvent(WEB_NOTIFICATION_CLICK_EVENT));
  // Still the two calls from above, so the window listener went with the component.
  expect(navigate).toHaveBeenCalledTimes(2);
  vi.unstubAllGlobals();
});
