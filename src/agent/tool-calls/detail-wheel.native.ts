import type { RefObject } from "react";
import type { HostInstance } from "react-native";

/** Phones have no wheel. */
export function useDetailWheelPropagationBlocker(_details: RefObject<HostInstance | null>): void {}
