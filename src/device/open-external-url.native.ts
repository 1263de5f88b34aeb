/*
 * Hands web addresses to the system, and silently drops all others.
 */
import { Linking } from "react-native";
import { isHttpUrl } from "@/base/http-url";

export async function openExternalUrl(url: string): Promise<void> {
  if (isHttpUrl(url)) await Linking.openURL(url);
}
