import { createHostRuntimeStore, type HostRuntimeStore, type HostRuntimeStoreOptions } from "./host-runtime-store";

const name = "__ruvakHostRuntimeStore";
const globals = globalThis as { [name]?: HostRuntimeStore };

/**
 * The app's one store, which outlives a reload of this module. The first call makes it: that is the shell's, which
 * brings along what only higher floors have.
 */
export function getHostRuntimeStore(options?: HostRuntimeStoreOptions): HostRuntimeStore {
  return (globals[name] ??= createHostRuntimeStore(options));
}
