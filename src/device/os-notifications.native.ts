import type { OsNotification } from "./os-notification";

/** Phones are notified by their hosts, also while the app is closed. */
export const ensureOsNotificationPermission = () => Promise.resolve(false);

export const showOsNotification = (_notification: OsNotification, _path: string | null) => Promise.resolve(false);
