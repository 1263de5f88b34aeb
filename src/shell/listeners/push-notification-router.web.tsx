import { useEffect } from "react";
import { isRecord } from "@/base/is-record";
import { isDesktopShellRuntime } from "@/device/desktop-bridge";
import { followDesktopEvent } from "@/device/desktop-events";
import { WEB_NOTIFICATION_CLICK_EVENT } from "@/device/os-notification";
import { routeNotification } from "./route-notification";

function onPageClick(event: Event): void {
  // Tells the page's notifications that the click has been taken.
  event.preventDefault();
  const detail: unknown = event instanceof CustomEvent ? event.detail : undefined;
  void routeNotification(isRecord(detail) ? detail["data"] : undefined);
}

/** Leads from a click on a notification to what it is about. */
export function PushNotificationRouter() {
  useEffect(() => {
    window.addEventListener(WEB_NOTIFICATION_CLICK_EVENT, onPageClick);
    return () => window.removeEventListener(WEB_NOTIFICATION_CLICK_EVENT, onPageClick);
  }, []);
  useEffect(() => {
    if (!isDesktopShellRuntime()) return;
    return followDesktopEvent("notification-click", (click) => {
      void routeNotification(isRecord(click) && isRecord(click["data"]) ? click["data"] : undefined);
    });
  }, []);
  return null;
}
