/*
 * Creates a registry for each mounted provider and hands it down by context, so that contributors
 * and readers below it share one store.
 */
import { createContext, use, useState, type ReactNode } from "react";
import { createCommandCenterRegistry, type CommandCenterRegistry } from "./command-center-registry";

const RegistryContext = createContext<CommandCenterRegistry | null>(null);

/** Holds what all parts of the app contribute to the command center. */
export function CommandCenterProvider({ children }: { children: ReactNode }) {
  // The function is passed uncalled: React keeps its first result through later renders.
  const [registry] = useState(createCommandCenterRegistry);
  return <RegistryContext value={registry}>{children}</RegistryContext>;
}

export function useCommandCenterRegistry(): CommandCenterRegistry {
  const registry = use(RegistryContext);
  if (!registry) throw new Error("CommandCenterProvider is required");
  return registry;
}
