/*
 * Goes back if there is history, else replaces the route with the root.
 */
import { router } from "expo-router";

export function leaveScan(): void {
  if (router.canGoBack()) router.back();
  else router.replace("/");
}
