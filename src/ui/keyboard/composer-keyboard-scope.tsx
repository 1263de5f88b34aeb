import { createContext, use, useMemo, type ReactNode } from "react";

interface ComposerKeyboardScope {
  isActiveComposer: boolean;
}

/** Outside of any composer no key is meant for one. */
const ComposerKeyboardScopeContext = createContext<ComposerKeyboardScope>({ isActiveComposer: false });

/** Of several composers on the screen only the one in the focused pane takes the app's keys. */
export function ComposerKeyboardScopeProvider(props: ComposerKeyboardScope & { children: ReactNode }) {
  const { isActiveComposer, children } = props;
  const scope = useMemo(() => ({ isActiveComposer }), [isActiveComposer]);
  return <ComposerKeyboardScopeContext value={scope}>{children}</ComposerKeyboardScopeContext>;
}

export const useComposerKeyboardScope = () => use(ComposerKeyboardScopeContext);
