import { en } from "./catalogs/en";

/** Everything is in one file here, so all of it is there from the start. */
export const firstEnglish = en;
export const loadEnglish = async () => en;
