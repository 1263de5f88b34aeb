/*
 * Reads the app's version from the Expo config, else gives null.
 */
import Constants from "expo-constants";

export function resolveAppVersion(): string | null {
  return Constants.expoConfig?.version ?? null;
}
