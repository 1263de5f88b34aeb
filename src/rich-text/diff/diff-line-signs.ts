import type { DiffLine } from "../../protocol/checkout-records.ts";

/** What stands before a line, whose text never holds it. */
export const DIFF_LINE_SIGNS: Record<DiffLine["type"], string> = { add: "+", remove: "-", context: " ", header: "" };
