import { dequal } from "dequal";
import type { TodoEntry } from "../../protocol/timeline-items.ts";
import type { ItemOrigin, TaskActivity, TodoListItem } from "./stream-item.ts";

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

/** A state of an agent's task list, as the agent told it. */
export interface TaskListState extends ItemOrigin {
  /** The items that tell of it begin their ids with this. */
  id: string;
  provider: string;
  items: TodoEntry[];
}

export interface PreviousPlace {
  isPreviousLast: boolean;
  /** The person has said something since. */
  isPreviousAnswered: boolean;
}

/**
 * What a new state of a task list does to the conversation: `added` tells of each task that was added, started or
 * completed, and `replaced` is what becomes of the item that told of the list before.
 */
export function tellTaskList(
  previous: TodoListItem | undefined,
  { isPreviousLast, isPreviousAnswered }: PreviousPlace,
  { id, provider, items: entries, ...origin }: TaskListState,
): { replaced?: TodoListItem; added: TodoListItem[] } {
  const items = entries.map(withoutBlanks);
  const activities = deriveTaskActivities(previous?.items ?? [], items);
  if (previous) {
    const { timestamp, timelineCursor = previous.timelineCursor } = origin;
    const known = { ...previous, items, timestamp, ...(timelineCursor && { timelineCursor }) };
    if (activities.length === 0) {
      if (!isPreviousAnswered) return { replaced: known, added: [] };
      // What an earlier answer told, and when, stays as it was. A list that begins anew is told of where that happens.
      if (items.length === 0) return { replaced: { ...known, timestamp: previous.timestamp }, added: [] };
      if (dequal(items, previous.items)) return { added: [] };
      activities.push({ type: "created", count: items.length });
    }
    // Tasks that are added one by one right after the list was made belong to its making.
    const isStillBeingMade =
      activities.length === 1 &&
      activities[0]?.type === "added" &&
      previous.activity.type === "created" &&
      isPreviousLast &&
      items.every((entry) => taskStatus(entry) === "pending");
    if (isStillBeingMade)
      return { replaced: { ...known, activity: { type: "created", count: items.length } }, added: [] };
  }
  const added = activities.map((activity, index) => {
    return { kind: "todo_list" as const, id: `${id}_${index}`, ...origin, provider, items, activity };
  });
  return { added };
}

function withoutBlanks({ text, completed, id, status, activeForm }: TodoEntry): TodoEntry {
  return { text, completed, ...(id && { id }), ...(status && { status }), ...(activeForm && { activeForm }) };
}
