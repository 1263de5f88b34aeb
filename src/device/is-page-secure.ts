import { isWeb } from "./is-web";

/** Whether the app is a page that came over https: a browser lets it open none but secure connections elsewhere. */
export function isPageSecure(): boolean {
  return isWeb && window.location.protocol === "https:";
}
