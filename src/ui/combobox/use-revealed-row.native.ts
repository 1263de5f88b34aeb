import type { RefObject } from "react";
import type { HostInstance } from "react-native";

/** Phones have no highlighted row that could move out of sight. */
export function useRevealedRow(
  _list: RefObject<HostInstance | null>,
  _rows: readonly unknown[],
  _activeIndex: number,
  _isInSight?: boolean,
): void {}
