import type { KeyValueStore } from "@/base/key-value-store";
import type { ReplicaRowStore } from "./row-store";

const MARK = "@ruvak:has-replica-rows";

/**
 * A page's database is a file of some hundred kilobytes, which a first visit would wait for to learn that there is
 * nothing in it. So the store is only opened once something has been written.
 */
export function openWhenFilled(rowStore: ReplicaRowStore, storage: KeyValueStore): ReplicaRowStore {
  let isFilled: Promise<boolean> | undefined;
  const hasRows = () => {
    isFilled ??= storage.getItem(MARK).then(
      (mark) => mark !== null,
      () => true,
    );
    return isFilled;
  };
  const unlessEmpty = async (change: () => Promise<void>) => {
    if (await hasRows()) await change();
  };
  return {
    open: () => unlessEmpty(rowStore.open),
    read: async (...query) => ((await hasRows()) ? rowStore.read(...query) : []),
    readSizes: async () => ((await hasRows()) ? rowStore.readSizes() : []),
    async apply(changes) {
      if (!(await hasRows())) {
        await rowStore.open();
        await storage.setItem(MARK, "1");
        isFilled = Promise.resolve(true);
      }
      await rowStore.apply(changes);
    },
    deleteHost: (serverId) => unlessEmpty(() => rowStore.deleteHost(serverId)),
    renameHost: (from, to) => unlessEmpty(() => rowStore.renameHost(from, to)),
    clear: () => unlessEmpty(rowStore.clear),
  };
}
