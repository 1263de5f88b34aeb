import { useEffect, useState } from "react";
import { z } from "zod";
import { readValidatedString } from "@/base/key-value-store";
import { keyValueStore } from "@/device/key-value-store";
import type { ShipDefault } from "./git-action-model";

const ShipDefaultSchema = z.enum(["pr", "merge"]);
const keyOf = (repoRoot: string) => `@ruvak:changes-ship-default:${repoRoot}`;

/** How this repository's branches were shipped last, and what remembers another way. Without a repository: by "pr". */
export function useShipDefault(repoRoot: string | null): [ShipDefault, (value: ShipDefault) => void] {
  const [held, setHeld] = useState<{ repoRoot: string | null; value: ShipDefault } | null>(null);
  const current = held?.repoRoot === repoRoot ? held : null;
  if (held && !current) setHeld(null);

  useEffect(() => {
    if (repoRoot === null) return;
    let isOver = false;
    readValidatedString(keyValueStore, keyOf(repoRoot), ShipDefaultSchema).then(
      (value) => {
        // What has been chosen meanwhile is newer.
        if (!isOver && value) setHeld((chosen) => chosen ?? { repoRoot, value });
      },
      () => {}, // The usual way is taken.
    );
    return () => {
      isOver = true;
    };
  }, [repoRoot]);

  function choose(value: ShipDefault): void {
    setHeld({ repoRoot, value });
    if (repoRoot !== null) keyValueStore.setItem(keyOf(repoRoot), value).catch(() => {}); // It holds until the app ends.
  }
  return [current?.value ?? "pr", choose];
}
