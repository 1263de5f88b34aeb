import { dequal } from "dequal";
import { z } from "zod";
import { createStore, type StoreApi } from "zustand/vanilla";
import { readValidatedJson, type KeyValueStore } from "@/base/key-value-store";
import { createSerialQueue } from "@/base/serial-queue";
import { keyValueStore } from "@/device/key-value-store";
import { subscribeStoredByOtherTabs } from "@/device/other-tabs";
import { tellOfUnsavedSetting } from "../settings/unsaved-settings";
import { buildEffectiveBindings, UNASSIGNED_COMBO, type KeyboardShortcutOverrides } from "./effective-bindings";
import { DEFAULT_BINDINGS, type KeyboardShortcutBinding } from "./shortcut-bindings";

const STORAGE_KEY = "@ruvak:keyboard-shortcut-overrides";
const StoredOverridesSchema = z.record(z.string(), z.string().nullable());

export interface ShortcutOverridesStore {
  overrides: KeyboardShortcutOverrides;
  /** The bindings in force, built when the overrides change and never for a key. */
  bindings: readonly KeyboardShortcutBinding[];
  isLoading: boolean;
  /** Each resolves when the change is stored, or taken back because it could not be. None rejects. */
  setOverride: (bindingId: string, combo: string) => Promise<void>;
  /** Takes the binding's key away. */
  clearOverride: (bindingId: string) => Promise<void>;
  /** Gives the binding its default key again. */
  removeOverride: (bindingId: string) => Promise<void>;
  resetAll: () => Promise<void>;
  /** For when another tab has written. Resolves with true once its keys count here too. */
  readAgain: () => Promise<boolean>;
}

/**
 * The person's own keys. They are stored as a bare record without a version, as they always were, so `keepStore` cannot
 * keep them; nothing is written here either before the record has been read.
 */
export function createShortcutOverridesStore(storage: KeyValueStore): StoreApi<ShortcutOverridesStore> {
  const inTurn = createSerialQueue();

  const store = createStore<ShortcutOverridesStore>()(() => ({
    overrides: {},
    bindings: DEFAULT_BINDINGS,
    isLoading: true,
    setOverride: (id, combo) => change((overrides) => ({ ...overrides, [id]: combo })),
    clearOverride: (id) => change((overrides) => ({ ...overrides, [id]: UNASSIGNED_COMBO })),
    removeOverride: (id) =>
      change((overrides) => Object.fromEntries(Object.entries(overrides).filter(([other]) => other !== id))),
    resetAll: () => change(() => ({})),
    readAgain: () => inTurn(read),
  }));

  function show(overrides: KeyboardShortcutOverrides): void {
    store.setState({ overrides, bindings: buildEffectiveBindings(overrides) });
  }

  /** True once it is known what is stored. */
  async function read(): Promise<boolean> {
    try {
      const stored = (await readValidatedJson(storage, STORAGE_KEY, StoredOverridesSchema)) ?? {};
      if (!dequal(stored, store.getState().overrides)) show(stored);
      return true;
    } catch (error) {
      console.error("[KeyboardShortcutOverrides] Failed to load overrides:", error);
      return false;
    }
  }

  /** Shows the change before it is stored. */
  function change(next: (previous: KeyboardShortcutOverrides) => KeyboardShortcutOverrides): Promise<void> {
    return inTurn(async () => {
      // Without knowing the record nothing may be written over it, and another tab may have changed it.
      if (!(await read())) {
        tellOfUnsavedSetting();
        return;
      }
      const previous = store.getState().overrides;
      const overrides = next(previous);
      show(overrides);
      try {
        if (Object.keys(overrides).length > 0) await storage.setItem(STORAGE_KEY, JSON.stringify(overrides));
        else await storage.removeItem(STORAGE_KEY);
      } catch (error) {
        show(previous);
        console.error("[KeyboardShortcutOverrides] Failed to save overrides:", error);
        tellOfUnsavedSetting();
      }
    });
  }

  void inTurn(read).then(() => store.setState({ isLoading: false }));
  return store;
}

let store: StoreApi<ShortcutOverridesStore> | undefined;

/** The instance that the app uses. It reads what is kept when it is first asked for. */
export function getShortcutOverridesStore(): StoreApi<ShortcutOverridesStore> {
  if (store) return store;
  store = createShortcutOverridesStore(keyValueStore);
  subscribeStoredByOtherTabs(STORAGE_KEY, () => void store?.getState().readAgain());
  return store;
}
