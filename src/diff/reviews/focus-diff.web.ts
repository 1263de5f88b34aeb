import type { HostInstance } from "react-native";
import { domElement } from "@/ui/dom-element";

/** For whatever is about to go out of the diff: whoever uses the keyboard goes on from there. */
export function focusDiff(leaving: HostInstance | null): void {
  domElement(leaving)?.closest<HTMLElement>("[role=region]")?.focus({ preventScroll: true });
}
