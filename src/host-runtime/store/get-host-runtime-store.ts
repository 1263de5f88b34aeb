import { HostRuntimeStore, type HostRuntimeStoreOptions } from "./host-runtime-store";

const holder = globalThis as { __ruvakHostRuntimeStore?: unknown };
let store: HostRuntimeStore | undefined;

/**
 * The app's one store, which also outlives a reload of its modules. The first call makes it: that is the shell's, which
 * brings along what only higher floors have.
 */
export function getHostRuntimeStore(options?: HostRuntimeStoreOptions): HostRuntimeStore {
  if (store) return store;
  const kept = holder.__ruvakHostRuntimeStore;
  store = kept instanceof HostRuntimeStore ? kept : new HostRuntimeStore(options);
  holder.__ruvakHostRuntimeStore = store;
  return store;
}
