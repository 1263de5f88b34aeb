import { getDesktopHost } from "./desktop-bridge";
import { WEB_NOTIFICATION_CLICK_EVENT, type OsNotification } from "./os-notification";

/** The person is asked only once, even if several callers need the answer. */
let question: Promise<boolean> | undefined;

/** Whether notifications may be shown. Asks, unless the person has answered. */
export async function ensureOsNotificationPermission(): Promise<boolean> {
  if (typeof Notification === "undefined") return false;
  if (Notification.permission !== "default") return Notification.permission === "granted";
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
