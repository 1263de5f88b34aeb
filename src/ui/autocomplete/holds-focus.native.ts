import type { RefObject } from "react";
import type { HostInstance } from "react-native";

/** On a phone nothing else takes the keyboard while one reads. */
export function useHoldsFocus(_view: RefObject<HostInstance | null>): boolean {
  return true;
}
