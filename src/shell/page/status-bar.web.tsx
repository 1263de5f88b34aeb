/** A page has none. */
export const StatusBar = () => null;
