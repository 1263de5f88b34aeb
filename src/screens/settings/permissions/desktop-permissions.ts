/*
 * Turns what the desktop shell and the browser report into one kind of status with a text for the
 * person. Reading goes through the query functions, and asking through the request functions,
 * which may make the system show its prompt. The factory gets its surroundings as arguments, so
 * tests can replace them, and the instance at the end is bound to the real ones. Apart from those
 * surroundings nothing is kept between calls: each reads the state anew.
 */
import { toErrorMessage } from "@/base/error-message";
import { getDesktopHost, type DesktopHost } from "@/device/desktop-bridge";
import { isWeb } from "@/device/platform";
import { i18n } from "@/i18n/i18n";

/**
 * A new kind needs a field in the snapshot, which the Record enforces, and a branch in
 * requestDesktopPermission, which takes whatever is not "notifications" for the microphone.
 */
export type DesktopPermissionKind = "notifications" | "microphone";

export interface DesktopPermissionStatus {
  /** "prompt": the person can still be asked. "unavailable": there is no such thing here. */
  state: "granted" | "denied" | "prompt" | "unavailable" | "unknown";
  /** For the person to read. */
  detail: string;
}

export interface DesktopPermissionSnapshot extends Record<DesktopPermissionKind, DesktopPermissionStatus> {
  /**
   * Milliseconds since the epoch, taken after both queries have settled.
   */
  checkedAt: number;
}

/** What is used of the page's own notifications. */
export interface NotificationFacility {
  /**
   * Left unknown so that the code has to check for a string before it uses the value.
   */
  permission?: unknown;
  requestPermission?: () => Promise<unknown>;
}

/** What is used of the browser that shows the page. */
export interface NavigatorFacility {
  permissions?: { query?: (wanted: { name: string }) => Promise<{ state?: unknown } | null | undefined> };
  mediaDevices?: { getUserMedia?: (wanted: { audio: true }) => Promise<{ getTracks: () => { stop?: () => void }[] }> };
}

/**
 * The facilities are functions, not values, so each call sees what the page offers at that moment.
 */
export interface DesktopPermissionDeps {
  isWeb: boolean;
  getDesktopHost: () => Pick<DesktopHost, "notification"> | null;
  getNotification: () => NotificationFacility | null;
  getNavigator: () => NavigatorFacility | null;
}

/**
 * The texts are looked up when a status is made, so a status that is already held keeps its
 * language if the app's language changes.
 */
const t = i18n.t.bind(i18n);

/**
 * Used both for the permission the page reports and for the answer to a request. "default" means
 * that the person has not decided, hence "prompt"; any other string becomes "unknown" and is named
 * in the detail.
 */
export function mapNotificationPermissionString(permission: string): DesktopPermissionStatus {
  switch (permission) {
    case "granted":
      return { state: "granted", detail: t("desktop.permissions.notifications.allowed") };
    case "denied":
      return { state: "denied", detail: t("desktop.permissions.notifications.denied") };
    case "default":
      return { state: "prompt", detail: t("desktop.permissions.notifications.notGranted") };
    default:
      return {
        state: "unknown",
        detail: t("desktop.permissions.notifications.unexpectedState", { state: permission }),
      };
  }
}

/** A browser may have the method, and refuse to say anything about this permission. */
const isQueryUnsupported = (message: string) =>
  message.includes("Can only call Permissions.query on instances of Permissions") ||
  message.includes("Illegal invocation");

/**
 * Anything can be thrown, even null, so the name is read without assuming an Error.
 */
const errorName = (error: unknown) => (error as { name?: unknown } | null | undefined)?.name;

/** Reads and asks for what the system lets the desktop app do. No method rejects: a failure is a status too. */
export function createDesktopPermissions({ isWeb: isPage, getDesktopHost: getHost, ...page }: DesktopPermissionDeps) {
  async function queryNotifications(): Promise<DesktopPermissionStatus> {
    if (!isPage) return { state: "unavailable", detail: t("desktop.permissions.notifications.webOnly") };
    // The shell is asked first and believed when it gives a real boolean, whatever the page says.
    // The strict comparisons matter: an array or an object is truthy, yet must not count as a yes.
    const isSupported = await askShell();
    if (isSupported === true) return { state: "granted", detail: t("desktop.permissions.notifications.supported") };
    if (isSupported === false)
      return { state: "unavailable", detail: t("desktop.permissions.notifications.unsupported") };
    const permission = page.getNotification()?.permission;
    if (typeof permission === "string") return mapNotificationPermissionString(permission);
    return { state: "unavailable", detail: t("desktop.permissions.notifications.apiUnavailable") };
  }

  /** Undefined where the shell does not know, or says nothing that can be understood: then the page knows. */
  async function askShell(): Promise<unknown> {
    // The await has to stay inside the try: without it a rejected promise would pass the catch and
    // reach the caller. A missing host or method gives undefined too, so the caller has one case
    // to handle.
    try {
      return await getHost()?.notification?.isSupported?.();
    } catch {
      return undefined;
    }
  }

  async function queryMicrophone(): Promise<DesktopPermissionStatus> {
    if (!isPage) return { state: "unavailable", detail: t("desktop.permissions.microphone.webOnly") };
    const navigator = page.getNavigator();
    if (!navigator) return { state: "unavailable", detail: t("desktop.permissions.microphone.navigatorUnavailable") };
    const { permissions, mediaDevices } = navigator;
    // Without a way to query, the most that can be told is whether capture exists: if it does, the
    // permission is "unknown" until it is used, and if not, the microphone is "unavailable".
    if (!permissions?.query) {
      return mediaDevices?.getUserMedia
        ? { state: "unknown", detail: t("desktop.permissions.microphone.permissionApiUnavailable") }
        : { state: "unavailable", detail: t("desktop.permissions.microphone.captureUnavailable") };
    }
    try {
      // The query may resolve to null, which leaves the state undefined and leads to the last
      // return below.
      const state = (await permissions.query({ name: "microphone" }))?.state;
      if (state === "granted") return { state, detail: t("desktop.permissions.microphone.granted") };
      if (state === "denied") return { state, detail: t("desktop.permissions.microphone.denied") };
      if (state === "prompt") return { state, detail: t("desktop.permissions.microphone.notGranted") };
      // A string that is not expected is shown as it is, while anything else, such as undefined,
      // is named "unknown".
      const named = typeof state === "string" ? state : "unknown";
      return { state: "unknown", detail: t("desktop.permissions.microphone.unexpectedState", { state: named }) };
    } catch (error) {
      const message = toErrorMessage(error);
      // The browser's complaint about the call itself would mean nothing to the person, so it is
      // replaced by a general text; other messages are passed on.
      const detail = isQueryUnsupported(message)
        ? t("desktop.permissions.microphone.statusApiUnavailable")
        : t("desktop.permissions.microphone.queryFailed", { message });
      return { state: "unknown", detail };
    }
  }

  async function requestNotifications(): Promise<DesktopPermissionStatus> {
    if (!isPage) return { state: "unavailable", detail: t("desktop.permissions.notifications.requestsWebOnly") };
    // Asks the page alone; the shell has no part in a request.
    const notification = page.getNotification();
    if (!notification?.requestPermission)
      return { state: "unavailable", detail: t("desktop.permissions.notifications.requestUnavailable") };
    try {
      // String makes the mapping total: a request that resolves to undefined becomes the string
      // "undefined" and ends as "unknown".
      return mapNotificationPermissionString(String(await notification.requestPermission()));
    } catch (error) {
      const message = toErrorMessage(error);
      return { state: "unknown", detail: t("desktop.permissions.notifications.requestFailed", { message }) };
    }
  }

  async function requestMicrophone(): Promise<DesktopPermissionStatus> {
    if (!isPage) return { state: "unavailable", detail: t("desktop.permissions.microphone.requestsWebOnly") };
    const mediaDevices = page.getNavigator()?.mediaDevices;
    if (!mediaDevices?.getUserMedia)
      return { state: "unavailable", detail: t("desktop.permissions.microphone.captureApiUnavailable") };
    try {
      // Opened only to make the system ask: nothing is recorded.
      const stream = await mediaDevices.getUserMedia({ audio: true });
      // Each track has to be stopped, or the microphone would stay open after the question is
      // answered.
      for (const track of stream.getTracks()) track.stop?.();
    } catch (error) {
      // Both names in each pair stand for the same outcome, as browsers have not agreed on one. A
      // refusal and a missing device get texts of their own; other errors show their message.
      switch (errorName(error)) {
        case "NotAllowedError":
        case "PermissionDeniedError":
          return { state: "denied", detail: t("desktop.permissions.microphone.requestDenied") };
        case "NotFoundError":
        case "DevicesNotFoundError":
          return { state: "unavailable", detail: t("desktop.permissions.microphone.noDevice") };
        default: {
          const message = toErrorMessage(error);
          return { state: "unknown", detail: t("desktop.permissions.microphone.requestFailed", { message }) };
        }
      }
    }
    // An opened stream is not itself reported as granted. The status is read again, so a request
    // and a snapshot describe the same browser in the same way.
    return queryMicrophone();
  }

  return {
    async getDesktopPermissionSnapshot(): Promise<DesktopPermissionSnapshot> {
      // The queries do not depend on each other and run side by side. Promise.all would lose both
      // results if one rejected, which is why each query turns its failures into a status.
      const [notifications, microphone] = await Promise.all([queryNotifications(), queryMicrophone()]);
      return { checkedAt: Date.now(), notifications, microphone };
    },
    requestDesktopPermission: ({ kind }: { kind: DesktopPermissionKind }): Promise<DesktopPermissionStatus> =>
      kind === "notifications" ? requestNotifications() : requestMicrophone(),
  };
}

/**
 * Both are optional because the module can be loaded where these globals do not exist, and the
 * getters below then give null.
 */
const browser = globalThis as { Notification?: NotificationFacility; navigator?: NavigatorFacility };

export const desktopPermissions = createDesktopPermissions({
  isWeb,
  getDesktopHost,
  getNotification: () => browser.Notification ?? null,
  getNavigator: () => browser.navigator ?? null,
});
