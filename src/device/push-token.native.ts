import Constants from "expo-constants";
import * as Notifications from "expo-notifications";

function findPushProject(): string | undefined {
  const configured: unknown[] = [Constants.easConfig?.projectId, Constants.expoConfig?.extra?.["eas"]?.projectId];
  return configured.find((id): id is string => typeof id === "string" && id.trim() !== "")?.trim();
}

/** Whether this build of the app can be notified at all. */
export function canReceivePush(): boolean {
  return findPushProject() !== undefined;
}

/** Whether the person has allowed it. Asks nothing. */
export async function hasPushPermission(): Promise<boolean> {
  return (await Notifications.getPermissionsAsync()).granted;
}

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
  const projectId = findPushProject();
  if (!projectId) return null;
  const { data } = await Notifications.getExpoPushTokenAsync({ projectId });
  return data.trim() || null;
}
