import { z } from "zod";
import { createStore, type StoreApi } from "zustand/vanilla";
import { readValidatedString, type KeyValueStore } from "@/base/key-value-store";
import { keyValueStore } from "@/device/key-value-store";

interface PreferredEditorState {
  /** Null when there is none, nothing while it is not known yet. */
  preferredEditorId: string | null | undefined;
  /** Takes effect at once. Rejects when it cannot be kept. */
  updatePreferredEditor: (id: string | null) => Promise<void>;
}

const STORAGE_KEY = "@ruvak:preferred-editor";
const EditorIdSchema = z.string().trim().min(1);

/** In which of the machine's applications the person last opened a folder. It is kept as it is, a mere text. */
export function createPreferredEditorStore(storage: KeyValueStore): StoreApi<PreferredEditorState> {
  const store = createStore<PreferredEditorState>()((set) => ({
    preferredEditorId: undefined,
    async updatePreferredEditor(id) {
      set({ preferredEditorId: id || null });
      await (id ? storage.setItem(STORAGE_KEY, id) : storage.removeItem(STORAGE_KEY));
    },
  }));
  const settle = (stored: string | null) => store.setState(({ preferredEditorId = stored }) => ({ preferredEditorId })); // What was chosen meanwhile stands.
  readValidatedString(storage, STORAGE_KEY, EditorIdSchema).then(settle, (error: unknown) => {
    console.warn("[OpenTargets] The preferred editor could not be read", error);
    settle(null);
  });
  return store;
}

let store: StoreApi<PreferredEditorState> | undefined;

/** The instance that the app uses. It reads what is kept when it is first asked for. */
export function getPreferredEditorStore(): StoreApi<PreferredEditorState> {
  return (store ??= createPreferredEditorStore(keyValueStore));
}

/** Which of these is used: the preferred one, else the first. Null while the preference is not known. */
export function resolvePreferredEditorId(
  ids: readonly string[],
  preferredId: string | null | undefined,
): string | null {
  if (preferredId === undefined) return null;
  return ids.find((id) => id === preferredId) ?? ids[0] ?? null;
}
