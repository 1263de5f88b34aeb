import common from "./catalogs/en/common";
import { early } from "./catalogs/en/early";
import projects from "./catalogs/en/projects";
import shell from "./catalogs/en/shell";

/**
 * The texts that the page's first file names. A test looks for others in there: they would show as bare keys until
 * the rest has come.
 */
export const firstEnglish = { ...early, ...common, ...shell, ...projects };

/** Comes with what stands beside the first screen. */
export const loadEnglish = async () => (await import("./catalogs/en")).en;
