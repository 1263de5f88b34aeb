import { render } from "@testing-library/react";
import type { NotificationHandler, NotificationResponse } from "expo-notifications";
import { expect, test, vi } from "vitest";
import { PushNotificationRouter } from "./push-notification-router";

const phone = vi.hoisted(() => ({
  handler: undefined as NotificationHandler | undefined,
  tap: (_response: NotificationResponse) => {},
  launch: undefined as NotificationResponse | undefined,
  navigateToAgent: vi.fn<(place: object) => void>(),
}));
vi.mock("expo-notifications", () => ({
  setNotificationHandler: (handler: NotificationHandler) => void (phone.handler = handler),
  addNotificationResponseReceivedListener(listener: typeof phone.tap) {
    phone.tap = listener;
    return { remove() {} };
  },
  // Gives the same response at each call, so a new mount meets the launch tap again.
  getLastNotificationResponse: () => phone.launch,
}));
vi.mock("expo-router", () => ({ router: {} }));
vi.mock("@/replica/opening-workspaces/go-to-agent", () => ({ navigateToAgent: phone.navigateToAgent }));

const tapOn = (identifier: string) =>
  ({
    notification: { request: { identifier, content: { data: { serverId: "s", workspaceId: "w", agentId: "a" } } } },
  }) as unknown as NotificationResponse;

test("the tap that launched the app leads on once, also when the app is reloaded after a crash", async () => {
  phone.launch = tapOn("1");
  const first = render(<PushNotificationRouter />);
  // The launch tap is also reported to the listener, with the same identifier.
  phone.tap(tapOn("1"));
  first.unmount();
  // What was already followed has to be remembered outside the component, as this is a new
  // instance of it.
  render(<PushNotificationRouter />);
  await vi.waitFor(() => expect(phone.navigateToAgent).toHaveBeenCalledOnce());
  phone.tap(tapOn("2"));
  // A new identifier counts as a new tap. A total of two means that none of the repeats of "1" led
  // on.
  await vi.waitFor(() => expect(phone.navigateToAgent).toHaveBeenCalledTimes(2));
  const shown = await phone.handler?.handleNotification({} as never);
  expect(Object.values(shown ?? {})).not.toContain(true);
});
