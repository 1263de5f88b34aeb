import { Platform, ToastAndroid } from "react-native";

const LONG_FROM = 2500;

/** Shows the message as Android's own toast. False where there is none to show it. */
export function showSystemToast(message: string, durationMs: number | null): boolean {
  if (Platform.OS !== "android") return false;
  const isLong = durationMs === null || durationMs > LONG_FROM;
  ToastAndroid.showWithGravity(message, isLong ? ToastAndroid.LONG : ToastAndroid.SHORT, ToastAndroid.TOP);
  return true;
}
