import { useQueries } from "@tanstack/react-query";
import { useEffect, useState } from "react";
import { useCanAskHost } from "@/host-runtime/use-host-query";
import { i18n } from "@/i18n/i18n";
import { requireClient } from "@/session/require-client";
import type { ProviderSessions } from "./session-lists";

const family = "recent-provider-sessions";

interface Listing {
  serverId: string;
  /** Null for the whole host. */
  cwd: string | null;
}

interface Question extends Listing {
  /** "" for no search. */
  query: string;
  limit: number;
}

export const buildSessionsQueryKey = ({ serverId, cwd, query, limit, provider }: Question & { provider: string }) =>
  [family, serverId, cwd, query, limit, provider] as const;

/** How the keys of a host's lists begin, or of those of one scope. */
export const sessionListsKey = (serverId: string, ...scope: [cwd?: string | null]) =>
  [family, serverId, ...scope] as const;

/**
 * The lists that were shown last, by provider. A new question makes a new observer, which knows nothing of the one
 * before, so the rows would vanish with every letter of a search.
 */
class ShownLists {
  readonly #lists = new Map<string, Listing & { data: ProviderSessions }>();

  remember(provider: string, { serverId, cwd }: Listing, data: ProviderSessions): void {
    this.#lists.set(provider, { serverId, cwd, data });
  }

  /** A workspace's sessions are also the host's, but not the other way round. */
  findStandIn(provider: string, { serverId, cwd }: Listing): ProviderSessions | undefined {
    const shown = this.#lists.get(provider);
    return shown?.serverId === serverId && (cwd === null || cwd === shown.cwd) ? shown.data : undefined;
  }
}

interface Options extends Question {
  /** Null while they are not known. */
  providersToFetch: readonly string[] | null;
  visible: boolean;
}

/** The recent sessions of each provider, in the providers' order. A provider that is slow or fails holds up no other. */
export function useSessionLists({ providersToFetch, visible, ...question }: Options) {
  const { serverId, cwd, query, limit } = question;
  const [shown] = useState(() => new ShownLists());
  const canAsk = useCanAskHost(serverId);
  const providers = providersToFetch ?? [];
  const lists = useQueries({
    queries: providers.map((provider) => ({
      queryKey: buildSessionsQueryKey({ ...question, provider }),
      enabled: visible && canAsk,
      retry: false,
      placeholderData: () => shown.findStandIn(provider, { serverId, cwd }),
      async queryFn(): Promise<ProviderSessions> {
        return requireClient(serverId, i18n.t("workspace.terminal.hostDisconnected")).fetchRecentProviderSessions({
          ...(cwd && { cwd }),
          providers: [provider],
          limit,
          ...(query && { query }),
        });
      },
    })),
  });
  useEffect(() => {
    providers.forEach((provider, index) => {
      const { data, isPlaceholderData } = lists[index]!;
      if (data && !isPlaceholderData) shown.remember(provider, { serverId, cwd }, data);
    });
  });
  return lists;
}
