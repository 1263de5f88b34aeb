import type { DirectoryMutation } from "../cache/replica-cache";
import type { DirectoryRecord } from "../cache/row-formats";

/** What the device's copy has to take over to hold the second map in place of the first. */
export function findRecordChanges<Value>(
  before: ReadonlyMap<string, Value>,
  after: ReadonlyMap<string, Value>,
  toRecord: (value: Value) => DirectoryRecord,
): DirectoryMutation[] {
  const changes: DirectoryMutation[] = [];
  for (const [id, value] of before) {
    if (!after.has(id)) changes.push({ type: "delete", kind: toRecord(value).kind, id });
  }
  for (const [id, value] of after) {
    if (before.get(id) !== value) changes.push({ type: "upsert", id, ...toRecord(value) });
  }
  return changes;
}
