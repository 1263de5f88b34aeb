/*
 * Supplies the links below the provider with the host, the folder and the means to open files. The
 * provider keeps its latest props in a ref, which handlers read at a press, while the server and
 * folder also travel as plain context values for rendering. A new callback or toast therefore
 * leaves the context value as it is.
 */
import { createContext, use, useInsertionEffect, useMemo, useRef, type ReactNode } from "react";
import { requireClient } from "@/session/require-client";
import { useStableEvent } from "@/ui/use-stable-event";
import type { AssistantFileLinkResolver, AssistantFileLinkResolverConfig } from "./open-file-link";
import type { GetDirectorySuggestions } from "./resolve-file-link";

/** Also names what the links around are drawn for: drawing must not read the reference. */
interface ResolverContext extends AssistantFileLinkResolver {
  serverId: string;
  workspaceRoot: string;
}

const Context = createContext<ResolverContext | null>(null);

interface Props extends AssistantFileLinkResolverConfig {
  children: ReactNode;
}

/** Says to the links of an agent's messages whose files they name, and what opens them. */
export function AssistantFileLinkResolverProvider({ children, ...config }: Props) {
  const { serverId, workspaceRoot } = config;
  const configRef = useRef<AssistantFileLinkResolverConfig>(config);
  // Runs at commit, before layout effects, so handlers never see props of a render that was
  // discarded.
  useInsertionEffect(() => {
    configRef.current = config;
  });
  // Being async, it turns a throw from requireClient into a rejection, which fetchDaemonResolution
  // catches.
  const getDirectorySuggestions = useStableEvent<
    Parameters<GetDirectorySuggestions>,
    ReturnType<GetDirectorySuggestions>
  >(async (...search) => requireClient(serverId).getDirectorySuggestions(...search));
  const context = useMemo(
    () => ({ configRef, getDirectorySuggestions, serverId, workspaceRoot }),
    [getDirectorySuggestions, serverId, workspaceRoot],
  );
  return <Context value={context}>{children}</Context>;
}

export function useAssistantFileLinkResolverContext(): ResolverContext {
  const context = use(Context);
  if (!context) throw new Error("An agent's links must stand within <AssistantFileLinkResolverProvider>.");
  return context;
}
