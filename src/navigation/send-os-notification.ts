import type { OsNotification } from "@/device/os-notification";
import { showOsNotification } from "@/device/os-notifications";
import { buildNotificationRoute, resolveNotificationTarget } from "./notification-target";

/** Says whether the notification was handed over; phones show none from here. A click opens what its data names. */
export function sendOsNotification(notification: OsNotification): Promise<boolean> {
  const { data } = notification;
  const hasTarget = Object.values(resolveNotificationTarget(data)).some(Boolean);
  return showOsNotification(notification, hasTarget ? buildNotificationRoute(data) : null);
}
