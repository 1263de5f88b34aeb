/*
 * Drives the browser side of notifications with a fake `Notification` class, whose permission each
 * test sets by hand. What is shown lands in `shown`, where a test can click it. Answering the
 * question does not change the permission here, so it stays "default" until a test says otherwise.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { WEB_NOTIFICATION_CLICK_EVENT } from "./os-notification";
import { ensureOsNotificationPermission, showOsNotification } from "./os-notifications";

const shown: FakeNotification[] = [];
/**
 * An `EventTarget`, because the code under test listens for clicks on what it has constructed.
 */
class FakeNotification extends EventTarget {
  static permission = "default";
  static readonly requestPermission = vi.fn<() => Promise<string>>(async () => "granted");
  readonly options: object;

  constructor(_title: string, options: object) {
    super();
    this.options = options;
    shown.push(this);
  }
}
vi.stubGlobal("Notification", FakeNotification);
const assign = vi.spyOn(window.location, "assign").mockImplementation(() => {});

const notification = { title: "Agent finished", body: "Done", data: { serverId: "s" } };

beforeEach(() => {
  shown.length = 0;
  FakeNotification.permission = "default";
});

test("all who need the answer share one question, and a dismissed one can be asked again", async () => {
  // Dismissed once; after that the fake answers "granted" again.
  FakeNotification.requestPermission.mockResolvedValueOnce("default");
  // Both calls begin before the answer is there, so they wait for the same promise and both get
  // its no.
  expect(await Promise.all([showOsNotification(notification, null), ensureOsNotificationPermission()])).toEqual([
    false,
    false,
  ]);
  expect(FakeNotification.requestPermission).toHaveBeenCalledTimes(1);
  // The shared promise was dropped once settled, so this asks a second time.
  expect(await ensureOsNotificationPermission()).toBe(true);
  FakeNotification.permission = "denied";
  // A denied permission is final: nothing is asked, and the count below stays at two.
  expect(await showOsNotification(notification, null)).toBe(false);
  expect(FakeNotification.requestPermission).toHaveBeenCalledTimes(2);
  expect(shown).toEqual([]);
});

test("without a press before it the question waits for the next one", async () => {
  const activation = { isActive: false };
  // The object is changed further down, and each press reads it afresh.
  vi.stubGlobal("navigator", { userActivation: activation });
  FakeNotification.requestPermission.mockClear();
  expect(await showOsNotification(notification, null)).toBe(false);
  // Escape arrives without activation, so the listeners stay in place for the next press.
  window.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape" }));
  expect(FakeNotification.requestPermission).not.toHaveBeenCalled();
  activation.isActive = true;
  window.dispatchEvent(new MouseEvent("click"));
  // The first click removed the listeners before asking, so this one finds none.
  window.dispatchEvent(new MouseEvent("click"));
  expect(FakeNotification.requestPermission).toHaveBeenCalledTimes(1);
  vi.unstubAllGlobals();
  // The line above took away the fake class as well, which later tests need.
  vi.stubGlobal("Notification", FakeNotification);
});

test("a click goes to whoever opens the target, and else the page goes there", async () => {
  FakeNotification.permission = "granted";
  expect(await showOsNotification(notification, "/h/s")).toBe(true);
  // Cancelling makes `dispatchEvent` return false, and the page then stays where it is.
  const open = vi.fn<(event: Event) => void>((event) => event.preventDefault());
  window.addEventListener(WEB_NOTIFICATION_CLICK_EVENT, open);
  shown[0]!.dispatchEvent(new Event("click"));
  expect(open.mock.calls[0]?.[0]).toMatchObject({ detail: { data: { serverId: "s" } } });
  expect(assign).not.toHaveBeenCalled();
  window.removeEventListener(WEB_NOTIFICATION_CLICK_EVENT, open);
  // Now nobody cancels the event, so the same notification leads to its path.
  shown[0]!.dispatchEvent(new Event("click"));
  expect(assign).toHaveBeenCalledWith("/h/s");
});

test("the desktop shell shows them itself, and says whether it did", async () => {
  const sendNotification = vi.fn<() => Promise<boolean>>(async () => false);
  vi.stubGlobal("desktop", { platform: "linux", notification: { sendNotification } });
  // The shell comes before any question of permission, and its own false is handed through.
  expect(await showOsNotification(notification, "/h/s")).toBe(false);
  expect(sendNotification).toHaveBeenCalledWith(notification);
  expect(shown).toEqual([]);
});
