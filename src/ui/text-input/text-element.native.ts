/** A phone's text inputs have none. */
export type TextElement = never;
