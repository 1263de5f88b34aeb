/** On a phone all code is there. */
export const isLineSlow = () => false;
