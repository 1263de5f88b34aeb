import { render } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { WEB_NOTIFICATION_CLICK_EVENT } from "@/device/os-notification";
import { PushNotificationRouter } from "./push-notification-router";

const { navigate, navigateToAgent } = vi.hoisted(() => ({
  navigate: vi.fn<(route: string) => void>(),
  navigateToAgent: vi.fn<(place: object) => void>(),
}));
vi.mock("expo-router", () => ({ router: { navigate } }));
vi.mock("@/replica/opening-workspaces/go-to-agent", () => ({ navigateToAgent }));

const target = { serverId: "s", workspaceId: "w", agentId: "a" };

let click = (_event: unknown) => {};

test("a click on a notification leads to what it is about, without loading the page anew", async () => {
  const stop = vi.fn<() => void>();
  const on = (_name: string, listener: typeof click) => {
    click = listener;
    return Promise.resolve(stop);
  };
  vi.stubGlobal("desktop", { platform: "linux", events: { on } });
  const { unmount } = render(<PushNotificationRouter />);
  const event = new CustomEvent(WEB_NOTIFICATION_CLICK_EVENT, { cancelable: true, detail: { data: target } });
  window.dispatchEvent(event);
  expect(event.defaultPrevented).toBe(true);
  await vi.waitFor(() => expect(navigateToAgent.mock.calls).toEqual([[{ ...target, pin: true }]]));

  click({ payload: { data: { serverId: "s" } } });
  click({ payload: "odd" });
  expect(navigate.mock.calls).toEqual([["/h/s"], ["/"]]);

  // The shell answers a subscription late, here after the unmount.
  unmount();
  await vi.waitFor(() => expect(stop).toHaveBeenCalledOnce());
  window.dispatchEvent(new CustomEvent(WEB_NOTIFICATION_CLICK_EVENT));
  expect(navigate).toHaveBeenCalledTimes(2);
  vi.unstubAllGlobals();
});
