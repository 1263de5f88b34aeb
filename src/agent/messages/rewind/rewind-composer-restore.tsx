import { createContext, use, useMemo, type ReactNode } from "react";
import type { AgentRewindMode } from "@/protocol/agent-messages";
import { useStableEvent } from "@/ui/use-stable-event";

interface RewindComposerRestore {
  /** Before the agent goes back: puts the message into the field, and gives what takes it out again. Null: it was taken. */
  prepareRewind: (rewoundText: string) => (() => void) | null;
  /** After the agent went back, with the message if the field had no place for it. One that had may be sent by now. */
  completeRewind: (rewoundText: string | null) => void;
}

const RestoreContext = createContext<RewindComposerRestore | null>(null);

interface Props {
  textSource: { getSnapshot: () => string };
  setText: (text: string) => void;
  onRewindComplete: () => void;
  children: ReactNode;
}

/** Puts a message that was taken back into the field, to be said in another way. */
export function RewindComposerRestoreProvider({ textSource, setText, onRewindComplete, children }: Props) {
  const prepareRewind = useStableEvent((rewoundText: string) => {
    const currentText = textSource.getSnapshot();
    const text = restoreComposerTextIfEmpty({ currentText, rewoundText });
    if (text === currentText) return null;
    setText(text);
    return () => {
      if (textSource.getSnapshot() === text) setText("");
    };
  });
  const completeRewind = useStableEvent((rewoundText: string | null) => {
    if (rewoundText !== null) prepareRewind(rewoundText);
    onRewindComplete();
  });
  const restore = useMemo(() => ({ prepareRewind, completeRewind }), [prepareRewind, completeRewind]);
  return <RestoreContext value={restore}>{children}</RestoreContext>;
}

export function useRewindComposerRestore(): RewindComposerRestore | null {
  return use(RestoreContext);
}

/** What was typed meanwhile stays, be it a single space. */
export function restoreComposerTextIfEmpty({
  currentText,
  rewoundText,
}: {
  currentText: string;
  rewoundText: string;
}): string {
  return currentText || rewoundText;
}

/** Where only the files went back, the message still stands in the conversation. */
export function shouldRestoreComposerForRewindMode(mode: AgentRewindMode): boolean {
  return mode !== "files";
}
