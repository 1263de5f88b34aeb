import type { KeyValueStore } from "@/base/key-value-store";
import type { ReplicaRowStore } from "./row-store";

const MARK = "@ruvak:has-replica-rows";

/**
 * A page's database is a file of some hundred kilobytes. Over a slow line a first visit would wait for it, only to learn
 * that there is nothing in it: there, the store is opened once there is something to write.
 */
export function openWhenFilled(
  rowStore: ReplicaRowStore,
  storage: KeyValueStore,
  isLineSlow: boolean,
): ReplicaRowStore {
  let isFilled = isLineSlow ? undefined : Promise.resolve(true);
  let isMarked = false;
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
        isFilled = Promise.resolve(true);
      }
      if (!isMarked) await storage.setItem(MARK, "1");
      isMarked = true;
      await rowStore.apply(changes);
    },
    deleteHost: (serverId) => unlessEmpty(() => rowStore.deleteHost(serverId)),
    renameHost: (from, to) => unlessEmpty(() => rowStore.renameHost(from, to)),
    clear: () => unlessEmpty(rowStore.clear),
  };
}
