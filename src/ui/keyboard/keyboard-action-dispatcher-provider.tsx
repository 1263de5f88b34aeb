/*
 * Gives everything below the provider the same dispatcher, so that handlers and those who dispatch
 * meet in one registry.
 */
import { createContext, use, useState, type ReactNode } from "react";
import { createKeyboardActionDispatcher, type KeyboardActionDispatcher } from "./keyboard-action-dispatcher";

const DispatcherContext = createContext<KeyboardActionDispatcher | null>(null);

export function KeyboardActionDispatcherProvider({ children }: { children: ReactNode }) {
  // The function itself is passed, so React calls it for the first render only and the registered
  // handlers outlast later ones.
  const [dispatcher] = useState(createKeyboardActionDispatcher);
  return <DispatcherContext value={dispatcher}>{children}</DispatcherContext>;
}

export function useKeyboardActionDispatcher(): KeyboardActionDispatcher {
  const dispatcher = use(DispatcherContext);
  if (!dispatcher) throw new Error("useKeyboardActionDispatcher must be used within its provider");
  return dispatcher;
}
