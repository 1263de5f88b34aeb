/** On phones, selecting never ends in a press. */
export const hasSelectedText = (): boolean => false;
