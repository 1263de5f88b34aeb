import type { RefObject } from "react";
import type { HostInstance } from "react-native";

/** Screen readers on phones go from row to row themselves. */
export function useCurrentTreeItem(_row: RefObject<HostInstance | null>, _isCurrent: boolean): void {}
