import type { HostInstance } from "react-native";

/** On a phone no key moves from row to row. */
export function announceOption(_row: HostInstance | null): (() => void) | undefined {
  return undefined;
}
