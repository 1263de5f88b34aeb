/*
 * Builds the query options for a search that a connected host runs on its forge, and gives one
 * result shape whichever of the two client calls answers. The mode is settled once from
 * `supportsForgeSearch`: it goes into the cache key and picks the call, so the two kinds of answer
 * never share an entry. Items are parsed one by one, and one that does not fit its schema is
 * dropped without failing the others.
 */
import type { DaemonClient } from "@/client/daemon-client";
import { i18n } from "@/i18n/i18n";
import { parseForgeAuthState, type ForgeAuthState } from "@/protocol/forge";
import {
  ForgeSearchItemSchema,
  GitHubSearchItemSchema,
  type ForgeSearchItem,
  type ForgeSearchKind,
} from "@/protocol/pull-request-messages";
import { keepWhatWasFoundIn, type FetchQueryOptions } from "@/replica/server-data/use-server-data";
import { requireClient } from "@/session/require-client";

/** Older hosts know one forge only, and other words for what is found there. */
type SearchMode = "forge" | "github";
type Kind = ForgeSearchItem["kind"];
type Client = Pick<DaemonClient, "searchForge" | "searchGitHub">;

export interface ForgeSearchResult {
  items: ForgeSearchItem[];
  authState: ForgeAuthState;
  error: string | null;
}

export interface ForgeSearch {
  serverId: string;
  cwd: string;
  query: string;
  /** Left out: issues and change requests. */
  kinds?: readonly Kind[] | undefined;
  supportsForgeSearch: boolean;
  enabled: boolean;
}

const FORGE_SEARCH_STALE_TIME = 30_000;
const MOST_ITEMS = 20;

export function forgeSearchQueryKey(
  serverId: string,
  cwd: string,
  query: string,
  kinds?: readonly Kind[],
  mode: SearchMode = "forge",
) {
  // The query is trimmed and the kinds are sorted in a copy, so " 12 " and "12", or the same kinds
  // in another order, share one entry. The first three parts are the same that `placeholderData`
  // is given below.
  return ["forge-search", serverId, cwd, mode, query.trim(), ...(kinds ? [kinds.toSorted().join(",")] : [])];
}

export function buildForgeSearchQueryOptions(search: ForgeSearch) {
  const { serverId, cwd, query, kinds, supportsForgeSearch, enabled } = search;
  const mode = supportsForgeSearch ? "forge" : "github";
  return {
    queryKey: forgeSearchQueryKey(serverId, cwd, query, kinds, mode),
    queryFn: async (): Promise<ForgeSearchResult> => {
      // Looked up when the query runs, not when the options are built, so a later run takes the
      // client of that moment.
      const client = requireClient(serverId, i18n.t("workspace.terminal.hostDisconnected"));
      const request = { cwd, query: query.trim(), limit: MOST_ITEMS };
      return mode === "forge"
        ? searchForge(client, { ...request, ...(kinds && { kinds: [...kinds] }) })
        : searchGitHub(client, { ...request, ...(kinds && { kinds: kinds.map(toOlderKind) }) });
    },
    enabled,
    dataShape: "value",
    // In another repository the same number is something else.
    placeholderData: keepWhatWasFoundIn("forge-search", serverId, cwd),
    staleTimeMs: FORGE_SEARCH_STALE_TIME,
  } satisfies FetchQueryOptions<ForgeSearchResult>;
}

type Request = Parameters<Client["searchForge"]>[0];
/**
 * The way back is in `searchGitHub`, where "pr" becomes "change_request" again.
 */
const toOlderKind = (kind: Kind): ForgeSearchKind => (kind === "change_request" ? "github-pr" : "github-issue");

async function searchForge(client: Client, request: Request): Promise<ForgeSearchResult> {
  const { items, authState, error } = await client.searchForge(request);
  return {
    items: items.flatMap((item) => ForgeSearchItemSchema.safeParse(item).data ?? []),
    authState: parseForgeAuthState(authState) ?? "unauthenticated",
    error,
  };
}

async function searchGitHub(client: Client, request: Request): Promise<ForgeSearchResult> {
  const { items, authState, error, featuresEnabled, githubFeaturesEnabled } = await client.searchGitHub(request);
  // Only null or undefined passes the question on, so a false `featuresEnabled` wins over a true
  // `githubFeaturesEnabled`. With neither sent it counts as enabled. This matters only when the
  // auth state parses to nothing.
  const isEnabled = featuresEnabled ?? githubFeaturesEnabled ?? true;
  return {
    items: items.flatMap((item): ForgeSearchItem[] => {
      const { data } = GitHubSearchItemSchema.safeParse(item);
      return data ? [{ ...data, kind: data.kind === "pr" ? "change_request" : "issue" }] : [];
    }),
    authState: parseForgeAuthState(authState) ?? (isEnabled ? "authenticated" : "unauthenticated"),
    error,
  };
}
