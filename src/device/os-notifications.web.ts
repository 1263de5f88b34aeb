import { getDesktopHost } from "./desktop-bridge";
import { WEB_NOTIFICATION_CLICK_EVENT, type OsNotification } from "./os-notification";

/** The person is asked only once, even if several callers need the answer. */
let question: Promise<boolean> | undefined;

/** What counts as a press for a browser, and reaches the page. */
const presses = ["click", "keydown"];
const askAtPress = ({ type }: Event) => {
  // Escape is a key that counts for nothing.
  if (type === "keydown" && !navigator.userActivation.isActive) return;
  for (const press of presses) window.removeEventListener(press, askAtPress, true);
  void ensureOsNotificationPermission();
};

/**
 * Whether notifications may be shown. Asks, unless the person has answered. Some browsers take the question only
 * after a press: where there was none it waits for the next one, and until then the answer is no.
 */
export async function ensureOsNotificationPermission(): Promise<boolean> {
  if (typeof Notification === "undefined") return false;
  if (Notification.permission !== "default") return Notification.permission === "granted";
  const { userActivation }: Partial<Navigator> = navigator; // Older browsers don't say.
  if (userActivation && !userActivation.isActive) {
    for (const press of presses) window.addEventListener(press, askAtPress, true);
    return false;
  }
  question ??= Notification.requestPermission()
    .then((answer) => answer === "granted")
    .finally(() => (question = undefined));
  return question;
}

/** Says whether it was handed over. A click leads to the path, when there is one. */
export async function showOsNotification(notification: OsNotification, path: string | null): Promise<boolean> {
  const sender = getDesktopHost()?.notification;
  if (sender?.sendNotification) return sender.sendNotification(notification);
  if (!(await ensureOsNotificationPermission())) return false;
  const { title, ...options } = notification;
  let shown: Notification;
  try {
    shown = new Notification(title, { ...options, icon: "/assets/images/notification-icon.png" });
  } catch {
    return false; // Browsers on phones have the interface, but no page may use it.
  }
  if (path) {
    shown.addEventListener("click", () => {
      window.focus();
      const detail = { data: notification.data };
      const click = new CustomEvent(WEB_NOTIFICATION_CLICK_EVENT, { cancelable: true, detail });
      if (window.dispatchEvent(click)) window.location.assign(path);
    });
  }
  return true;
}
