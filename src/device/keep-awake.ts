import { activateKeepAwakeAsync, deactivateKeepAwake } from "expo-keep-awake";

/** Keeps the screen on until `letSleep` is called with the same tag. Fails where that cannot be had. */
export const keepAwake = (tag: string): Promise<void> => activateKeepAwakeAsync(tag);

/** Fails when nothing has kept the screen on under this tag. */
export const letSleep = (tag: string): Promise<void> => deactivateKeepAwake(tag);
