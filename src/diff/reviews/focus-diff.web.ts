import type { HostInstance } from "react-native";
import { domElement } from "@/ui/dom-element";

/**
 * To be called before a focused element leaves the diff: the diff takes the focus, so that the keyboard goes on from
 * there.
 */
export function focusDiff(leaving: HostInstance | null): void {
  domElement(leaving)?.closest<HTMLElement>("[role=region]")?.focus({ preventScroll: true });
}
