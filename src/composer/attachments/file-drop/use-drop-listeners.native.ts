import type { RefObject } from "react";
import type { HostInstance } from "react-native";
import type { DropZone } from "./drop-zone";

/** Nothing is ever dropped into a phone's app. */
export function useDropListeners(_zone: DropZone, _view: RefObject<HostInstance | null>, _isListening: boolean): void {}
