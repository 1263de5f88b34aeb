/*
 * Finds the `img` inside the drawn element and gives its natural size, which is 0 by 0 until the
 * image has loaded.
 */
import type { HostInstance } from "react-native";
import { domElement } from "@/ui/dom-element";

export function getRenderedImageDimensions(image: HostInstance | null) {
  const element = domElement(image)?.querySelector("img");
  return element ? { width: element.naturalWidth, height: element.naturalHeight } : null;
}
