import { createContext, use, useMemo, type ReactNode } from "react";
import type { AgentRewindMode } from "@/protocol/agent-messages";
import { useStableEvent } from "@/ui/use-stable-event";

interface RewindComposerRestore {
  /**
   * To be called before the agent is rewound: puts the message into the composer's field, and gives back what takes
   * it out again. Null when the field already holds another text.
   */
  prepareRewind: (rewoundText: string) => (() => void) | null;
  /**
   * To be called after the agent was rewound. Pass the message only if `prepareRewind` gave null: otherwise it has
   * been in the field, and the person may have sent it by now.
   */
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
