/*
 * Lets clients list, assign, change and delete the labels of workspaces, and follow changes to
 * them. The list request can subscribe and catch up in one step, and its answer and the later
 * pushes use the same naming, with the catalog's id sent as the label's name. Changes and
 * deletions also report how many workspaces they touch.
 */
import type { Follow, MessageFamily } from "../sessions/message-family.ts";
import type { WorkspaceLabels } from "../world/workspace-labels.ts";

function followLabels({ catalog }: WorkspaceLabels): Follow {
  const { generation } = catalog;
  return (push) =>
    catalog.subscribe(({ id, previousId: previousName, entry, seq }) => {
      // A change without an entry is a removal and carries just the name. With an entry it is an
      // addition or an edit, and previousName lets a client find the label it knew under another
      // name.
      const change = entry
        ? { kind: "upsert" as const, label: entry, previousName }
        : { kind: "remove" as const, name: id };
      push({ type: "workspace.label.update", payload: { ...change, generation, seq } });
    });
}

export const workspaceLabels: MessageFamily = {
  features: ["workspaceLabels"],
  handlers: {
    "workspace.label.list.request"(message, { world: { labels }, subscribe }) {
      // Subscribing comes before the list is read, so a change made after that reading is pushed.
      const subscriptionId = message.subscribe && subscribe(followLabels(labels), "workspace labels");
      const { entries, sync } = labels.catalog.sync(message.sync);
      const removals = sync.removals.map(({ id, seq }) => ({ name: id, seq }));
      return { subscriptionId, labels: entries, sync: { ...sync, removals } };
    },
    async "workspace.label.assignment.set.request"({ workspaceId, label, assigned }, { world: { labels } }) {
      // The assignment is awaited first, so the workspace's labels below already include it.
      return {
        label: await labels.assign(workspaceId, label, assigned),
        workspaceLabels: labels.of(workspaceId),
      };
    },
    async "workspace.label.update.request"({ name, newName, color }, { world: { labels } }) {
      const label = await labels.update(name, { name: newName, color });
      // Counted by the name the label has after the update, since a rename makes the requested one
      // outdated.
      return { label, affectedWorkspaceCount: labels.workspacesWith(label.name).length };
    },
    "workspace.label.delete.inspect.request": ({ name }, { world: { labels } }) => ({
      affectedWorkspaceCount: labels.workspacesWith(labels.find(name).name).length,
    }),
    async "workspace.label.delete.request"({ name }, { world: { labels } }) {
      // The count has to be taken before the deletion, while the label can still be found.
      const affectedWorkspaceCount = labels.workspacesWith(labels.find(name).name).length;
      await labels.delete(name);
      return { affectedWorkspaceCount };
    },
  },
};
