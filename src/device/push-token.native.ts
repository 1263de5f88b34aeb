import Constants from "expo-constants";
import * as Notifications from "expo-notifications";

/** Asks the person, unless they have answered. */
export async function ensurePushPermission(): Promise<boolean> {
  // Android shows its question only when there is a channel.
  await Notifications.setNotificationChannelAsync("default", {
    name: "default",
    importance: Notifications.AndroidImportance.DEFAULT,
  });
  const { granted, canAskAgain } = await Notifications.getPermissionsAsync();
  return granted || (canAskAgain && (await Notifications.requestPermissionsAsync()).granted);
}

/** The address at which this device can be notified, or null when it has none. */
export async function fetchPushToken(): Promise<string | null> {
  const configured: unknown[] = [Constants.easConfig?.projectId, Constants.expoConfig?.extra?.["eas"]?.projectId];
  const projectId = configured.find((id) => typeof id === "string" && id.trim() !== "");
  if (typeof projectId !== "string") {
    console.warn("[PushNotifications] Cannot fetch a push token: the app configuration names no push project");
    return null;
  }
  const { data } = await Notifications.getExpoPushTokenAsync({ projectId: projectId.trim() });
  return data.trim() || null;
}
