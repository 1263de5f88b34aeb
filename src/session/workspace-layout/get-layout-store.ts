import { keyValueStore } from "@/device/key-value-store";
import { createWorkspaceLayoutStore, type WorkspaceLayoutStore } from "./layout-store.ts";

let store: WorkspaceLayoutStore | undefined;

/** The instance that the app uses. It reads what is kept when it is first asked for. */
export function getWorkspaceLayoutStore(): WorkspaceLayoutStore {
  return (store ??= createWorkspaceLayoutStore(undefined, keyValueStore));
}
