import common from "./catalogs/en/common";
import { early } from "./catalogs/en/early";
import projects from "./catalogs/en/projects";
import shell from "./catalogs/en/shell";

/**
 * The texts that the page's first file uses. A test fails when that file uses any other text, which would show as its
 * bare key until the rest has been loaded.
 */
export const firstEnglish = { ...early, ...common, ...shell, ...projects };

/** Comes with what stands beside the first screen. */
export const loadEnglish = async () => (await import("./catalogs/en")).en;
