import { useEffect, useRef, useState } from "react";
import { useStore } from "zustand";
import { createStore } from "zustand/vanilla";
import type { EditingTextInputHandle } from "@/ui/text-input/editing-text-input-props";

/** What is half said to each agent, while the page lives. */
const texts = createStore<ReadonlyMap<string, string>>(() => new Map());

interface Receiver {
  serverId: string;
  agentId: string;
}
const keyOf = ({ serverId, agentId }: Receiver) => `${serverId}:${agentId}`;
const setTextOf = (key: string, text: string) => texts.setState((all) => new Map(all).set(key, text), true);

/** What did not arrive comes back, before what has been typed meanwhile. */
export function returnToMessageDraft({ text, ...receiver }: Receiver & { text: string }): void {
  const key = keyOf(receiver);
  setTextOf(key, [text, texts.getState().get(key)].filter(Boolean).join(" "));
}

/** What the person is about to say. */
export function useMessageDraft(receiver: Receiver) {
  const key = keyOf(receiver);
  const field = useRef<EditingTextInputHandle>(null);
  const getSnapshot = () => texts.getState().get(key) ?? "";
  const [initialText] = useState(getSnapshot);
  const isEmpty = useStore(texts, (all) => !all.get(key)?.trim());
  // A message that could not be sent comes back, even when the conversation was left and opened again meanwhile.
  useEffect(
    () =>
      texts.subscribe((all) => {
        const text = all.get(key) ?? "";
        if (field.current?.getText() !== text) field.current?.replaceText(text);
      }),
    [key],
  );
  const setText = (text: string) => setTextOf(key, text);
  return { field, initialText, isEmpty, getSnapshot, setText };
}
export type MessageDraft = ReturnType<typeof useMessageDraft>;
