import { z } from "zod";
import { createStore, type StoreApi } from "zustand/vanilla";
import { keepStore } from "@/base/keep-store";
import type { KeyValueStore } from "@/base/key-value-store";
import { lastingStore } from "@/device/lasting-store";
import { FilledFormSchema, type FilledForm } from "./filled-form";

interface FilledForms {
  /** By the key of the pending request. */
  forms: Record<string, FilledForm>;
}

interface FilledFormsStore extends FilledForms {
  /** What was filled in before the app was started is there too. */
  isRead: boolean;
  /** The keys of those whose answers are on their way: what becomes of them is not known yet. */
  settling: ReadonlySet<string>;
  setSettling: (key: string, isSettling: boolean) => void;
  fill: (key: string, form: FilledForm) => void;
  forget: (key: string) => void;
}

/** Those of agents that nobody looks at any more are never forgotten by name: newer ones push them out. */
const MAX_FORMS = 20;

const StoredFormsSchema = z.object({ forms: z.record(z.string(), FilledFormSchema) });

/** What people have filled in of the forms that agents wait for, until they send it. */
export function createFilledFormsStore(storage: KeyValueStore): StoreApi<FilledFormsStore> {
  const store = createStore<FilledFormsStore>()((set, get) => ({
    forms: {},
    isRead: false,
    settling: new Set(),
    setSettling: (key, isSettling) =>
      set(({ settling }) => {
        const others = [...settling].filter((each) => each !== key);
        return { settling: new Set(isSettling ? [...others, key] : others) };
      }),
    fill: (key, form) =>
      set(({ forms: { [key]: _before, ...others } }) => ({
        forms: Object.fromEntries([...Object.entries(others), [key, form] as const].slice(-MAX_FORMS)),
      })),
    forget: (key) => {
      set(({ forms: { [key]: _sent, ...forms } }) => ({ forms }));
      get().setSettling(key, false);
    },
  }));
  const kept = keepStore(store, {
    storage,
    key: "filled-question-forms",
    version: 1,
    select: ({ forms }): FilledForms => ({ forms }),
    parse: (stored) => StoredFormsSchema.safeParse(stored).data ?? {},
  });
  void kept.ready.then(() => store.setState({ isRead: true }));
  return store;
}

let store: StoreApi<FilledFormsStore> | undefined;

/** The instance that the app uses. It reads what is kept when it is first asked for. */
export function getFilledFormsStore(): StoreApi<FilledFormsStore> {
  return (store ??= createFilledFormsStore(lastingStore));
}
