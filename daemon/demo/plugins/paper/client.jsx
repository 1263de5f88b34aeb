import { RunningAgents } from "./running-agents.jsx";
import { TaskCard, taskSchema } from "./task-card.jsx";
import { theme } from "./theme.js";

export default function setUp(plugin) {
  plugin.addTheme(theme);

  plugin.addSurface("agents", RunningAgents);
  plugin.addSidebarItem({ id: "agents", title: "At work", icon: "newspaper", surface: "agents" });

  plugin.addTimelineTransformer({
    id: "tasks",
    query: { itemType: "todo" },
    transform: ({ item }) => ({ items: [{ type: "plugin", kind: "tasks", version: 1, data: { tasks: item.items } }] }),
  });
  plugin.addTimelineRenderer({ kind: "tasks", version: 1, schema: taskSchema, Component: TaskCard });

  return () => {};
}
