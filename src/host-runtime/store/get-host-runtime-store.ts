import { HostRuntimeStore, type HostRuntimeStoreOptions } from "./host-runtime-store";

const globals = globalThis as Record<string, unknown>;
const name = "__ruvakHostRuntimeStore";

/**
 * The app's one store, which outlives a reload of this module. The first call makes it: that is the shell's, which
 * brings along what only higher floors have.
 */
export function getHostRuntimeStore(options?: HostRuntimeStoreOptions): HostRuntimeStore {
  const kept = globals[name];
  if (kept instanceof HostRuntimeStore) return kept;
  const store = new HostRuntimeStore(options);
  globals[name] = store;
  return store;
}
