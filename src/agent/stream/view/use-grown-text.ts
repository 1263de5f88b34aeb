import { use, useMemo } from "react";
import { PanelActivityContext } from "@/device/panel-activity";
import type { GrowingText } from "@/rich-text/reveal/growing-text";
import { sessionStore } from "@/session/session-store";
import { useSessionStore } from "@/session/use-session-store";
import type { GrowingItem, PresentedItem, TextSource } from "../presentation/presented-item";
import { useStreamOwner, type StreamOwner } from "./stream-owner";

type TextItem = Extract<PresentedItem, { text: string }> | GrowingItem;

/** What an agent has said of a text that it is still writing; null once that is settled. */
function readOpenText({ serverId, agentId }: Pick<StreamOwner, "serverId" | "agentId">, source: TextSource) {
  const head = sessionStore.getState().sessions.get(serverId)?.agentStreamHead.get(agentId);
  const open = head?.find(({ id }) => id === source.id);
  return open && "text" in open ? open.text : null;
}

/** The text of a row with the words that have come since it was laid out. They draw this row, and nothing above it. */
export function useGrownText(item: TextItem): string {
  const { serverId, agentId, isLive } = useStreamOwner();
  const source = isLive && "source" in item ? item.source : undefined;
  const read = useSessionStore(() => (source && readOpenText({ serverId, agentId }, source)) ?? "");
  return source ? item.text + read.slice(source.length) : item.text;
}

/** The same for components that read the words when it is time to: new words draw nothing by themselves. */
export function useGrowingText(item: TextItem): string | GrowingText {
  const { serverId, agentId, isLive } = useStreamOwner();
  const activity = use(PanelActivityContext);
  const source = isLive && "source" in item ? item.source : undefined;
  return useMemo(() => {
    if (!source) return item.text;
    let grown = item.text;
    return {
      read() {
        const open = readOpenText({ serverId, agentId }, source);
        if (open !== null) grown = item.text + open.slice(source.length);
        return grown;
      },
      subscribe: (listener) => activity.subscribe(sessionStore, listener),
    };
  }, [item.text, source, serverId, agentId, activity]);
}
