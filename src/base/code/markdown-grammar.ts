/*
 * Markdown with GFM's additions, such as tables and task lists.
 */
import { GFM, parser } from "@lezer/markdown";

export const markdown = parser.configure(GFM);
