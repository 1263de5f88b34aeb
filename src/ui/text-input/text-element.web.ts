/** The page's own element of a text input. */
export type TextElement = HTMLInputElement | HTMLTextAreaElement;
