import type { HostInstance } from "react-native";

/** A phone says how large an image is when it has loaded. */
export function getRenderedImageDimensions(_image: HostInstance | null): null {
  return null;
}
