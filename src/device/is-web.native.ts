/**
 * Makes `isNative` true and rules out pane splits on phones.
 */
export const isWeb = false;
