/*
 * Fulfils each call at once and reads back empty lists, whatever was applied before.
 */
import type { ReplicaRowStore } from "@/replica/cache/row-store";

/** Takes everything and holds nothing. */
export const blankRowStore: ReplicaRowStore = {
  open: async () => {},
  read: async () => [],
  readSizes: async () => [],
  apply: async () => {},
  deleteHost: async () => {},
  renameHost: async () => {},
  clear: async () => {},
};
