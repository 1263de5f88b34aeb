/*
 * Reduces each kind of timeline item to a speaker and a plain text, keeping just the status of a
 * tool call.
 */
import type { AgentTimelineItem } from "@/protocol/timeline-items";

/** An item of a conversation as plain text: who or what speaks, and what. */
export function describeItem(item: AgentTimelineItem): { from: string; text: string } {
  // There is no default case, so strict type checking reports an item type that is added without a
  // branch here.
  switch (item.type) {
    case "user_message":
      return { from: "You", text: item.text };
    case "assistant_message":
      return { from: "Agent", text: item.text };
    case "reasoning":
      return { from: "Thinking", text: item.text };
    case "tool_call":
      return { from: item.name, text: item.status };
    // A finished "Build" and an open "Test" become the two lines "✓ Build" and "· Test".
    case "todo":
      return {
        from: "Tasks",
        text: item.items.map(({ text, completed }) => `${completed ? "✓" : "·"} ${text}`).join("\n"),
      };
    case "error":
    case "notification":
      return { from: "Notice", text: item.message };
    case "compaction":
      return { from: "Compaction", text: item.status };
    case "plugin":
      return { from: item.pluginId, text: item.kind };
  }
}
