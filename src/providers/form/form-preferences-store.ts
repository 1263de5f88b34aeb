import { dequal } from "dequal";
import { createStore, type StoreApi } from "zustand/vanilla";
import { readValidatedJson, type KeyValueStore } from "@/base/key-value-store";
import { createSerialQueue } from "@/base/serial-queue";
import { keyValueStore } from "@/device/key-value-store";
import { subscribeStoredByOtherTabs } from "@/device/other-tabs";
import {
  DEFAULT_FORM_PREFERENCES,
  FormPreferencesSchema,
  StoredFormPreferencesSchema,
  type FormPreferences,
} from "./form-preferences";

export const CREATE_AGENT_PREFERENCES_STORAGE_KEY = "@ruvak:create-agent-preferences";

/** Fields to lay over the record, or how the next one follows from it. */
export type FormPreferencesUpdate = Partial<FormPreferences> | ((current: FormPreferences) => FormPreferences);

export function updateFormPreferences(current: FormPreferences, update: FormPreferencesUpdate): FormPreferences {
  return typeof update === "function" ? update(current) : { ...current, ...update };
}

export interface FormPreferencesStore {
  /** What the device keeps; the defaults while that is not known. */
  preferences: FormPreferences;
  isLoading: boolean;
  /** Reads once for all callers. Fails when the storage does; the next call then reads again. */
  load: () => Promise<FormPreferences>;
  /**
   * Updates run one after another, each on what the one before it left. Resolves with the record once it is written;
   * rejects, and changes nothing, when it cannot be read or written or does not fit.
   */
  updatePreferences: (update: FormPreferencesUpdate) => Promise<FormPreferences>;
  /** Another tab has written: what is known here no longer counts. */
  readAgain: () => void;
}

export function createFormPreferencesStore(storage: KeyValueStore): StoreApi<FormPreferencesStore> {
  const inTurn = createSerialQueue();
  let reading: Promise<FormPreferences> | undefined;

  return createStore<FormPreferencesStore>()((set, get) => {
    const hold = (next: FormPreferences): FormPreferences => {
      const { preferences: known } = get();
      const preferences = dequal(known, next) ? known : next;
      set({ preferences, isLoading: false });
      return preferences;
    };
    const read = async (): Promise<FormPreferences> => {
      try {
        const stored = await readValidatedJson(
          storage,
          CREATE_AGENT_PREFERENCES_STORAGE_KEY,
          StoredFormPreferencesSchema,
        );
        return hold(stored ?? DEFAULT_FORM_PREFERENCES);
      } catch (error) {
        reading = undefined;
        set({ isLoading: false });
        throw error;
      }
    };
    const load = () => (reading ??= read());

    return {
      preferences: DEFAULT_FORM_PREFERENCES,
      isLoading: true,
      load,
      updatePreferences: (update) =>
        inTurn(async () => {
          const current = await load();
          const next = FormPreferencesSchema.parse(updateFormPreferences(current, update));
          if (dequal(current, next)) return current;
          await storage.setItem(CREATE_AGENT_PREFERENCES_STORAGE_KEY, JSON.stringify(next));
          reading = Promise.resolve(next);
          return hold(next);
        }),
      readAgain() {
        // In turn: beside a writing it could bring back the record from before that.
        inTurn(() => {
          reading = undefined;
          return load();
        }).catch(reportFailedRead);
      },
    };
  });
}

export function reportFailedRead(error: unknown): void {
  console.warn("[FormPreferences] What was chosen before is not known for now", error);
}

let store: StoreApi<FormPreferencesStore> | undefined;

/** The instance that the app uses. */
export function getFormPreferencesStore(): StoreApi<FormPreferencesStore> {
  if (store) return store;
  store = createFormPreferencesStore(keyValueStore);
  subscribeStoredByOtherTabs(CREATE_AGENT_PREFERENCES_STORAGE_KEY, store.getState().readAgain);
  return store;
}
