import { useEffect, useState } from "react";
import { z } from "zod";
import { createStore, type StoreApi } from "zustand/vanilla";
import { keepStore } from "@/base/keep-store";
import type { KeyValueStore } from "@/base/key-value-store";
import { lastingStore } from "@/device/lasting-store";
import { getDraftStore } from "@/session/drafts/draft-store";
import { useStableEvent } from "@/ui/use-stable-event";

const PickedPlaceSchema = z.object({
  /** Of the screen. At another one this does not count. */
  address: z.string(),
  serverId: z.string().optional(),
  projectViewKey: z.string().optional(),
});
type PickedPlace = z.infer<typeof PickedPlaceSchema>;

interface PickedPlaces {
  /** By the key of the message's draft. */
  places: Record<string, PickedPlace>;
}

const StoredPlacesSchema = z.object({ places: z.record(z.string(), PickedPlaceSchema) });

function createPickedPlaces(storage: KeyValueStore): { store: StoreApi<PickedPlaces>; ready: Promise<void> } {
  const store = createStore<PickedPlaces>()(() => ({ places: {} }));
  const { ready } = keepStore(store, {
    storage,
    key: "picked-workspace-places",
    version: 1,
    select: ({ places }) => ({ places }),
    parse: (stored) => StoredPlacesSchema.safeParse(stored).data ?? {},
  });
  return { store, ready };
}

let kept: ReturnType<typeof createPickedPlaces> | undefined;
const getPickedPlaces = () => (kept ??= createPickedPlaces(lastingStore));

/**
 * The host and the project that a person has picked for the first message of a workspace. They are kept for as long as its
 * draft: a page that was discarded comes back with both, and the message goes where it was meant to go.
 */
export function usePickedPlace(draftKey: string, address: string) {
  const [place, setPlace] = useState<PickedPlace>({ address });
  const restore = useStableEvent((hasDraft: boolean) => {
    const { store } = getPickedPlaces();
    const { [draftKey]: found, ...others } = store.getState().places;
    // What was picked since the screen opened is newer.
    if (!found || place.serverId !== undefined || place.projectViewKey !== undefined) return;
    if (!hasDraft) store.setState({ places: others });
    else if (found.address === address) setPlace(found);
  });
  useEffect(() => {
    const reading = [getDraftStore().getState().hydrateDraftInput({ draftKey }), getPickedPlaces().ready] as const;
    void Promise.all(reading).then(([draft]) => restore(draft !== undefined));
  }, [draftKey, restore]);

  const pick = useStableEvent((picked: Omit<PickedPlace, "address">) => {
    const next = { ...place, ...picked, address };
    setPlace(next);
    getPickedPlaces().store.setState(({ places }) => ({ places: { ...places, [draftKey]: next } }));
  });
  return { place, pick };
}
