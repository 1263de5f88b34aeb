import { useSessionStore } from "@/session/use-session-store";
import type { GrowingItem, PresentedItem } from "../presentation/presented-item";
import { useStreamOwner } from "./stream-owner";

/** The text of a row with the words that have come since it was laid out. They draw this row, and nothing above it. */
export function useGrownText(item: Extract<PresentedItem, { text: string }> | GrowingItem): string {
  const { serverId, agentId, isLive } = useStreamOwner();
  const source = isLive && "source" in item ? item.source : undefined;
  const read = useSessionStore(({ sessions }) => {
    const open =
      source &&
      sessions
        .get(serverId)
        ?.agentStreamHead.get(agentId)
        ?.find(({ id }) => id === source.id);
    return open && "text" in open ? open.text : "";
  });
  return source ? item.text + read.slice(source.length) : item.text;
}
