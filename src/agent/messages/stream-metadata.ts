/** The size of the small texts that tell of a conversation's items: when, and for how long. */
export const STREAM_METADATA_FONT_SIZE = 13;
