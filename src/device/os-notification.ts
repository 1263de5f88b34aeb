/** A notification of the operating system. `data` comes back with a click. */
export interface OsNotification {
  title: string;
  body: string;
  data?: Record<string, unknown>;
}

/**
 * Tells the page of a click, with the notification's data as `detail.data`. A listener that opens the target itself
 * cancels the event; otherwise the whole page goes there.
 */
export const WEB_NOTIFICATION_CLICK_EVENT = "ruvak:web-notification-click";
