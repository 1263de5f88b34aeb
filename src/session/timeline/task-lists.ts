import type { TodoEntry } from "../../protocol/timeline-items.ts";
import {
  extendItem,
  type ItemOrigin,
  replaceItem,
  type StreamItem,
  type TaskActivity,
  type TodoListItem,
} from "./stream-item.ts";
import { createUniqueTimelineId } from "./stream-item-id.ts";

function taskStatus({ completed, status }: TodoEntry): NonNullable<TodoEntry["status"]> {
  return completed ? "completed" : (status ?? "pending");
}

const taskKey = ({ id, text }: TodoEntry, index: number) => id || `${index}:${text}`;

/** What there is to tell about a new state of a task list. */
export function deriveTaskActivities(previous: TodoEntry[], next: TodoEntry[]): TaskActivity[] {
  if (previous.length === 0) return next.length > 0 ? [{ type: "created", count: next.length }] : [];
  const before = new Map(previous.map((entry, index) => [taskKey(entry, index), taskStatus(entry)]));
  return next.flatMap((entry, index): TaskActivity[] => {
    const task = entry.text;
    const statusBefore = before.get(taskKey(entry, index));
    const status = taskStatus(entry);
    if (!statusBefore) return [{ type: "added", task }];
    if (status === statusBefore || status === "pending") return [];
    return [{ type: status === "completed" ? "completed" : "started", task }];
  });
}

/** Tells of every task that was added, started or completed, and keeps the list itself current. */
export function appendTodoList(
  items: StreamItem[],
  provider: string,
  entries: TodoEntry[],
  origin: ItemOrigin,
): StreamItem[] {
  const next = entries.map(withoutBlanks);
  const previous = items.findLast(
    (item): item is TodoListItem => item.kind === "todo_list" && item.provider === provider,
  );
  const activities = deriveTaskActivities(previous?.items ?? [], next);
  if (previous) {
    if (activities.length === 0) return replaceItem(items, previous, extendItem(previous, origin, { items: next }));
    // Tasks that are added one by one right after the list was made belong to its making.
    const isStillBeingMade =
      activities.length === 1 &&
      activities[0]?.type === "added" &&
      previous.activity.type === "created" &&
      previous === items.at(-1) &&
      next.every((entry) => taskStatus(entry) === "pending");
    if (isStillBeingMade) {
      const activity: TaskActivity = { type: "created", count: next.length };
      return replaceItem(items, previous, extendItem(previous, origin, { items: next, activity }));
    }
  }
  return activities.reduce((list: StreamItem[], activity) => {
    const content = `${provider}:${JSON.stringify(activity)}:${JSON.stringify(next)}`;
    const id = createUniqueTimelineId("todo", content, origin.timestamp, list.length);
    return [...list, { kind: "todo_list", id, ...origin, provider, items: next, activity }];
  }, items);
}

function withoutBlanks({ text, completed, id, status, activeForm }: TodoEntry): TodoEntry {
  return { text, completed, ...(id && { id }), ...(status && { status }), ...(activeForm && { activeForm }) };
}
