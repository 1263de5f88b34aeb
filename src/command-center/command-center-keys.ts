import type { RefObject } from "react";

/** Handles a key by its name, and says whether it did. */
export type KeyHandler = (name: string) => boolean;

export type KeyHandlerRef = RefObject<KeyHandler | null>;
