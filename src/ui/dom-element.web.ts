import type { HostInstance } from "react-native";

/** On a page the reference of a view is the page's element itself, which its type does not say. */
export function domElement(view: HostInstance | null): HTMLElement | null {
  return view as unknown as HTMLElement | null;
}
