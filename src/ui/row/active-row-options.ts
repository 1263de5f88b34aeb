import type { RefObject } from "react";
import type { HostInstance } from "react-native";

interface ActiveRowOptions {
  /** The list that the row stands in. In another list the row may have another place. */
  list?: unknown;
  /** Otherwise the list scrolls as far as it takes to see the row. */
  isInSight?: boolean;
}

export type UseActiveRow = (active: boolean | number, options?: ActiveRowOptions) => RefObject<HostInstance | null>;
