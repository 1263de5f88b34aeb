import {
  addNotificationResponseReceivedListener,
  getLastNotificationResponse,
  setNotificationHandler,
  type NotificationResponse,
} from "expo-notifications";
import { useEffect } from "react";
import { routeNotification } from "./route-notification";

/** Kept while the app runs: a screen that fails must not be where its reload leads. */
let lastHandled: string | undefined;

function handleTap({ notification: { request } }: NotificationResponse): void {
  if (request.identifier === lastHandled) return;
  lastHandled = request.identifier;
  void routeNotification(request.content.data);
}

/** Leads from a tap on a notification to what it is about. While the app is open, none is shown. */
export function PushNotificationRouter() {
  useEffect(() => {
    setNotificationHandler({
      handleNotification: async () => ({
        shouldShowBanner: false,
        shouldShowList: false,
        shouldPlaySound: false,
        shouldSetBadge: false,
      }),
    });
    const subscription = addNotificationResponseReceivedListener(handleTap);
    const launch = getLastNotificationResponse();
    if (launch) handleTap(launch);
    return () => subscription.remove();
  }, []);
  return null;
}
