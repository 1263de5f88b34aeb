/** Not needed on a phone, where the focus would bring the keyboard up. */
export const hasLostFocus = () => false;
