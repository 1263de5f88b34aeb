/** On a phone the focus brings the keyboard up, so that nobody misses it. */
export const hasLostFocus = () => false;
