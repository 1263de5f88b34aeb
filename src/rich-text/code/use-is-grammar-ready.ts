import { useCallback, useSyncExternalStore } from "react";
import { getLanguageForFile, grammarLoaded } from "@/base/code/grammars";

/**
 * To be asked before highlighting while drawing. As long as it is false, the text is shown plain: it fetches the
 * grammar, and draws again once that is there. Without a grammar to wait for it is true.
 */
export function useIsGrammarReady(extension: string | null): boolean {
  const language = extension === null ? null : getLanguageForFile(extension);
  const subscribe = useCallback(
    (onLoaded: () => void) => {
      void language?.load();
      return grammarLoaded.add(onLoaded);
    },
    [language],
  );
  return useSyncExternalStore(subscribe, () => !language || language.parser !== null);
}
