import type { ComponentType } from "react";
import { z } from "zod";
import { createStore, type StoreApi } from "zustand/vanilla";
import { readValidatedJson, type KeyValueStore } from "@/base/key-value-store";
import { createSerialQueue } from "@/base/serial-queue";
import { keyValueStore } from "@/device/key-value-store";

export interface SidebarCalloutAction {
  /** Different from the other action's. */
  label: string;
  onPress: () => void;
  variant?: "primary";
  disabled?: boolean;
  testID?: string;
}

/** Something worth acting on, which the sidebar says in a small card. */
export interface SidebarCalloutDescriptor {
  id: string;
  /** With it the callout is closed for good on this device, under whatever id it comes again. */
  dismissalKey?: string;
  /** The highest is shown; of equals, the one that was there first. */
  priority: number;
  title?: string;
  paragraphs?: readonly string[];
  icon?: ComponentType<{ size: number; color: string }>;
  variant?: "default" | "error";
  /** False: it stays as long as its reason does. */
  dismissible?: boolean;
  /** Two at most. */
  actions?: readonly SidebarCalloutAction[];
  testID?: string;
  onDismiss?: () => void;
}

/** The same callout shown twice is registered twice. */
interface Registration {
  callout: SidebarCalloutDescriptor;
}

interface SidebarCalloutState {
  /** By callout id. */
  registrations: ReadonlyMap<string, Registration>;
  dismissedKeys: ReadonlySet<string>;
  /** Until then it is not known which callouts were closed. */
  hasReadDismissals: boolean;
}

export interface SidebarCalloutStore extends SidebarCalloutState {
  /** Takes the place of a callout with the same id. Gives back what withdraws it, and no later one. */
  show: (callout: SidebarCalloutDescriptor) => () => void;
  /** The person has closed it. */
  dismiss: (id: string) => void;
  clear: () => void;
}

const STORAGE_KEY = "@ruvak:sidebar-callout-dismissals";
const DismissedCalloutKeysSchema = z.array(z.string());

function withoutEntry<Key, Value>(map: ReadonlyMap<Key, Value>, key: Key): ReadonlyMap<Key, Value> {
  const rest = new Map(map);
  rest.delete(key);
  return rest;
}

export function createSidebarCalloutStore(storage: KeyValueStore): StoreApi<SidebarCalloutStore> {
  const inTurn = createSerialQueue();
  const readKeys = async () => (await readValidatedJson(storage, STORAGE_KEY, DismissedCalloutKeysSchema)) ?? [];

  /** Adds to what is stored, which another tab may have added to as well. */
  async function keep(key: string): Promise<void> {
    await storage.setItem(STORAGE_KEY, JSON.stringify([...new Set([...(await readKeys()), key])]));
  }

  const store = createStore<SidebarCalloutStore>()((set, get) => ({
    registrations: new Map(),
    dismissedKeys: new Set(),
    hasReadDismissals: false,
    show(callout) {
      const registration = { callout };
      set(({ registrations }) => ({ registrations: new Map(registrations).set(callout.id, registration) }));
      return () => {
        if (get().registrations.get(callout.id) !== registration) return;
        set(({ registrations }) => ({ registrations: withoutEntry(registrations, callout.id) }));
      };
    },
    dismiss(id) {
      const { callout } = get().registrations.get(id) ?? {};
      if (!callout) return;
      const { dismissalKey, onDismiss } = callout;
      set(({ registrations, dismissedKeys }) => ({
        registrations: withoutEntry(registrations, id),
        ...(dismissalKey && { dismissedKeys: new Set([...dismissedKeys, dismissalKey]) }),
      }));
      if (dismissalKey) {
        inTurn(() => keep(dismissalKey)).catch((error: unknown) =>
          console.warn("[SidebarCallouts] Failed to persist dismissed callouts", error),
        );
      }
      onDismiss?.();
    },
    clear: () => set({ registrations: new Map() }),
  }));

  inTurn(readKeys)
    .then((keys) => store.setState(({ dismissedKeys }) => ({ dismissedKeys: new Set([...keys, ...dismissedKeys]) })))
    .catch((error: unknown) => console.warn("[SidebarCallouts] Failed to load dismissed callouts", error))
    .finally(() => store.setState({ hasReadDismissals: true }));
  return store;
}

/** The one callout to show. */
export function selectActiveSidebarCallout({
  registrations,
  dismissedKeys,
  hasReadDismissals,
}: SidebarCalloutState): SidebarCalloutDescriptor | null {
  let active: SidebarCalloutDescriptor | null = null;
  for (const { callout } of registrations.values()) {
    const { dismissalKey, priority } = callout;
    if (dismissalKey && (!hasReadDismissals || dismissedKeys.has(dismissalKey))) continue;
    if (!active || priority > active.priority) active = callout;
  }
  return active;
}

let store: StoreApi<SidebarCalloutStore> | undefined;

/** The instance that the app uses. It reads what is kept when it is first asked for. */
export function getSidebarCalloutStore(): StoreApi<SidebarCalloutStore> {
  return (store ??= createSidebarCalloutStore(keyValueStore));
}
