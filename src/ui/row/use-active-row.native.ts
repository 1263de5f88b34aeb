import { useRef } from "react";
import type { HostInstance } from "react-native";
import type { UseActiveRow } from "./active-row-options";

/** No keys lead through a phone's lists. */
export const useActiveRow: UseActiveRow = () => useRef<HostInstance>(null);
