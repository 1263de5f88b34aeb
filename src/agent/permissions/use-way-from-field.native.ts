import type { RefObject } from "react";
import type { HostInstance } from "react-native";

/** A phone's keyboard has no arrows. */
export function useWayFromField(_requests: RefObject<HostInstance | null>): void {}
