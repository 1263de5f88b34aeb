/**
 * Makes `isNative` false, in browsers and the desktop shell alike.
 */
export const isWeb = true;
