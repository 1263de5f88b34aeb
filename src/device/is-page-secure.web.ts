/** Whether the app came over https: then a browser lets it open none but secure connections elsewhere. */
export function isPageSecure(): boolean {
  return window.location.protocol === "https:";
}
