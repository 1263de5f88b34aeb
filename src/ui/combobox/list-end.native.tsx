import { startTransition, useEffect, useEffectEvent } from "react";

/** Phones do not tell what is in sight: there the list goes on while nothing more urgent is to do. */
export function ListEnd({ onReached }: { onReached: () => void }) {
  const tell = useEffectEvent(onReached);
  useEffect(() => startTransition(() => tell()), []);
  return null;
}
