import { z } from "zod";

export const TERMINAL_ACTIVITY_STATES = ["idle", "working", "attention"] as const;
export const TERMINAL_ACTIVITY_ATTENTION_REASONS = ["finished", "needs_input"] as const;

/** What a terminal is doing. Words from newer daemons read as "idle" and as no reason. */
export const TerminalActivitySchema = z.object({
  state: z.enum(TERMINAL_ACTIVITY_STATES).catch("idle"),
  attentionReason: z.enum(TERMINAL_ACTIVITY_ATTENTION_REASONS).nullish().catch(null),
  changedAt: z.number(),
});
export type TerminalActivity = z.infer<typeof TerminalActivitySchema>;

/** The status that rows and tabs show for a terminal; null when there is nothing to show. */
export function deriveTerminalActivityStatusBucket(
  activity: TerminalActivity | null | undefined,
): "needs_input" | "attention" | "running" | null {
  if (activity?.attentionReason === "needs_input") return "needs_input";
  if (activity?.attentionReason === "finished") return "attention";
  if (activity?.state === "working") return "running";
  return activity?.state === "attention" ? "needs_input" : null;
}

export const TerminalInfoSchema = z.object({
  id: z.string(),
  name: z.string(),
  cwd: z.string(),
  workspaceId: z.string().optional(),
  /** Shown in place of the name. */
  title: z.string().optional(),
  activity: TerminalActivitySchema.nullish(),
});
export type TerminalInfo = z.infer<typeof TerminalInfoSchema>;

/** A way to start a terminal, offered in menus. Open: other apps may keep more in it. */
export const TerminalProfileSchema = z.looseObject({
  id: z.string(),
  name: z.string(),
  command: z.string(),
  args: z.array(z.string()).optional(),
  icon: z.string().optional(),
});
export type TerminalProfile = z.infer<typeof TerminalProfileSchema>;
const flag = z.boolean().optional();
const number = z.number().optional();

/**
 * One cell of a terminal's screen. A colour's mode says how to read its number: none or 0, the default colour;
 * 1 and 2, an index into the 256 terminal colours; 3, red, green and blue as 0xRRGGBB.
 */
export const TerminalCellSchema = z.object({
  char: z.string(),
  fg: number,
  bg: number,
  fgMode: number,
  bgMode: number,
  bold: flag,
  italic: flag,
  underline: flag,
  dim: flag,
  /** Swaps the two colours. */
  inverse: flag,
  strikethrough: flag,
});
export type TerminalCell = z.infer<typeof TerminalCellSchema>;

export const TerminalCursorStyleSchema = z.enum(["block", "underline", "bar"]);
export type TerminalCursorStyle = z.infer<typeof TerminalCursorStyleSchema>;

export const TerminalCursorSchema = z.object({
  row: z.number(),
  col: z.number(),
  hidden: flag,
  style: TerminalCursorStyleSchema.optional(),
  blink: flag,
});
export type TerminalCursor = z.infer<typeof TerminalCursorSchema>;

const lines = z.array(z.array(TerminalCellSchema));
/** For each line, whether the next one continues it. */
const wrapped = z.array(z.boolean()).optional();

/** A terminal's whole screen, as a snapshot brings it. */
export const TerminalStateSchema = z.object({
  rows: z.number(),
  cols: z.number(),
  grid: lines,
  /** The lines above the screen, oldest first. */
  scrollback: lines,
  cursor: TerminalCursorSchema,
  title: z.string().optional(),
  gridWrapped: wrapped,
  scrollbackWrapped: wrapped,
});
export type TerminalState = z.infer<typeof TerminalStateSchema>;
