/*
 * Settles on the name of the icon for a tool call: an icon that the detail brings itself comes
 * first, then a few known tool names, then the type of the detail.
 */
import type { ToolCallDetail, ToolCallIconName } from "@/protocol/tool-call-detail";
import { isRuvakToolName, normalizeToolName } from "./tool-name";

const ICON_BY_DETAIL: Record<ToolCallDetail["type"], ToolCallIconName> = {
  shell: "square_terminal",
  worktree_setup: "square_terminal",
  read: "eye",
  edit: "pencil",
  write: "pencil",
  search: "search",
  fetch: "search",
  sub_agent: "bot",
  plan: "brain",
  plain_text: "wrench",
  unknown: "wrench",
};

export function resolveToolCallIconName(name: string, detail: ToolCallDetail | undefined): ToolCallIconName {
  if (detail?.type === "plain_text" && detail.icon) return detail.icon;
  const toolName = normalizeToolName(name);
  // A thought whose detail says more falls through: plain text without an icon of its own ends as
  // a wrench.
  if (toolName === "thinking" && (!detail || detail.type === "unknown")) return "brain";
  if (toolName === "speak") return "mic_vocal";
  if (isRuvakToolName(name)) return "ruvak";
  if (toolName === "task") return "bot";
  return detail ? ICON_BY_DETAIL[detail.type] : "wrench";
}
