/** More than any letter has that is meant to be read, in whatever script. */
const crowd = /(\p{M}{32})\p{M}+/gu;

/** A text as it can be drawn: a letter with 50,000 accents would hold a page for many seconds. */
export const cutAccents = (text: string): string => text.replace(crowd, "$1");
