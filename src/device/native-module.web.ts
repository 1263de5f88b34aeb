import type { requireOptionalNativeModule as requireOnPhone } from "expo";

/** A page has none. */
export const requireOptionalNativeModule: typeof requireOnPhone = () => null;
